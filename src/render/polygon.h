#pragma once

#include "core/maths.h"

#include <span>
#include <vector>

// The half of space where Dot(normal, point) >= distance.
struct HalfSpace
{
    Vector3 normal;
    float distance = 0.0f;
};

// The part of a convex polygon that is inside the half-space. `out` must not be `polygon`.
void ClipPolygonByPlane(const HalfSpace& space, std::vector<Vector3>& out, std::span<const Vector3> polygon);
// Clips to several half-spaces, in place.
void ClipPolygon(std::span<const HalfSpace> spaces, std::vector<Vector3>& polygon);
