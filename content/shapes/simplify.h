#pragma once

#include <array>
#include <cstdint>
#include <vector>

// A corner of a mesh: its place, then whatever else should stay as it looks, such as normal and texture. All
// in metres: a difference of 0.01 is as visible as a point that is 1 cm off.
using LookPoint = std::array<float, 11>;

// Triangles for a mesh that is seen from further away: fewer of them, on some of the same corners. Each one
// is within `error` of the planes of those that it replaces.
std::vector<uint16_t> Simplify(const std::vector<LookPoint>& corners, std::vector<uint16_t> triangles,
                               float error);
