#pragma once

#include "art/daylight.h"

// The sky of a time of day. Its box, what shines in the cars' paint, and the light on their undersides all
// come from here.
namespace sky
{
// What one sees in a direction; y points up. Below the horizon lies the ground.
Colour At(const Daylight& day, const Vector3& direction);
// The same without the hills, which the game draws in front of it: air alone.
Colour Air(const Daylight& day, const Vector3& direction);
// The hills and the hazy land before them, transparent above. `slope` is the tangent of the angle above the
// horizon.
Colour Land(const Daylight& day, float azimuth, float slope);

// Without sun, clouds and hills, from 0 at the horizon to 1 overhead.
Colour Gradient(const Daylight& day, float height);
} // namespace sky
