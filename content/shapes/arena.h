#pragma once

#include "shapes/sweep.h"

// The Soup Bowl: a round of earth with a raised edge, and people all around it.
namespace arena
{
inline constexpr float kFloor = 42.0f; // from the middle to where the edge begins to rise

// Around the bowl's edge, clockwise as seen from above.
const Course& Edge();
std::vector<Patch> Shape();
// Eight places in a ring, all facing the middle.
std::vector<Station> Grid();
} // namespace arena
