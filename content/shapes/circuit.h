#pragma once

#include "shapes/sweep.h"

// Pine Hollow: a lap of a bit more than a kilometre through the woods. Everything that
// belongs to the stage is derived from its one line.
namespace circuit
{
inline constexpr float kHalfWidth = 6.0f; // of the road
inline constexpr float kWall = 13.0f;     // from the middle

const Course& Line();
std::vector<Patch> Shape();

// Eight places before the line, the first nearest to it.
std::vector<Station> Grid();
// Where laps are measured; the last is the finish line.
std::vector<Station> Gates();
} // namespace circuit
