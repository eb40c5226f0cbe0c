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

// The part of a convex polygon that lies in the half space. `out` is another list than `polygon`.
void ClipPolygonByPlane(const HalfSpace& space, std::vector<Vector3>& out, std::span<const Vector3> polygon);
// The same for several, in place.
void ClipPolygon(std::span<const HalfSpace> spaces, std::vector<Vector3>& polygon);
