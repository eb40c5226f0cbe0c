#pragma once

#include "art/canvas.h"

#include <span>

// The country in which the career takes place: its road leads from the woods in the west, where everybody
// begins, over the dry land and the mountains to the island of the finals.
constexpr Vector2 kCountrySize{1200, 600};
void DrawCountry(Canvas& canvas);

// Where the road passes a cup or an event, in the order in which it does.
struct CountryPlace
{
    const char* careerClass; // as Classes.ked names it
    bool isEvent;
    Vector2 place;
};
std::span<const CountryPlace> CountryPlaces();
