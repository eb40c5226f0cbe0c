#pragma once

#include "core/maths.h"

// The track of Pine Hollow, for tests that cannot include its design.
namespace pine_hollow
{
struct Place
{
    Vector3 middle, forward, right, up;
    float radius; // of the corner
};

struct Nearest
{
    float distance; // along the track
    float away;     // from its middle
};

float Length();
Place At(float distance);
Nearest FindNearest(const Vector3& point);
} // namespace pine_hollow
