#pragma once

#include "core/maths.h"

// The road of Pine Hollow, for those who can't know how it was shaped.
namespace pine_hollow
{
struct Place
{
    Vector3 middle, forward, right, up;
    float radius; // of the bend
};

struct Nearest
{
    float distance; // along the road
    float away;     // from its middle
};

float Length();
Place At(float distance);
Nearest FindNearest(const Vector3& point);
} // namespace pine_hollow
