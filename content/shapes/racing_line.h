#pragma once

#include "shapes/sweep.h"

// The smoothest line around a closed course, in metres to the right of the middle at each station. The
// stations go round once; `room` is how far from the middle cars may drive at each.
std::vector<float> RacingLine(std::span<const Station> stations, std::span<const float> room);
