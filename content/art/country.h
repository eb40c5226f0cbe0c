#pragma once

#include "art/canvas.h"

#include <span>

// The country on the career's map. Its road starts in the woods in the west and crosses the dry land and the
// mountains to the island of the finals.
constexpr Vector2 kCountrySize{1200, 600};
void DrawCountry(Canvas& canvas);

// Where the road passes a cup or an event, in the order of the career.
struct CountryPlace
{
    const char* careerClass; // as in Classes.ked
    bool isEvent;
    Vector2 place;
};
std::span<const CountryPlace> CountryPlaces();
