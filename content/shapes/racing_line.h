#pragma once

#include "shapes/sweep.h"

// The way round a closed course that bends least, in metres to the right of the middle for
// each station. The stations go once around; `room` is how far from the middle one may drive at each.
std::vector<float> RacingLine(std::span<const Station> stations, std::span<const float> room);
