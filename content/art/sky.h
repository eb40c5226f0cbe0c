#pragma once

#include "art/colour.h"
#include "art/style.h"
#include "core/maths.h"

// The sky of the one long evening on which everything happens. Its box, what shines in
// the cars' paint, and the light on their undersides all come from here.
namespace sky
{
// As in the tracks' database table.
inline constexpr Vector3 kTowardsSun{640, 330, 700};

// What one sees in a direction; y points up. Below the horizon lies the ground.
Colour At(const Vector3& direction);
// The same without the hills, which the game draws in front of it: air alone.
Colour Air(const Vector3& direction);
// The hills and the hazy land before them, transparent above. `slope` is the tangent of the angle above the
// horizon.
Colour Land(float azimuth, float slope);
// Where far land ends in the haze.
inline constexpr Colour kHaze = Mix(style::kPine, style::kPeach, 0.42f);

// Without sun, clouds and hills, from 0 at the horizon to 1 overhead.
Colour Gradient(float height);
} // namespace sky
