#pragma once

#include "art/colour.h"
#include "core/maths.h"

// The sky of the one long evening on which everything happens. Its box, what shines in
// the cars' paint, and the light on their undersides all come from here.
namespace sky
{
// As in the tracks' database table.
inline constexpr Vector3 kTowardsSun{640, 330, 700};

// What one sees in a direction; y points up. Below the horizon lies the ground.
Colour At(const Vector3& direction);

// Without sun, clouds and hills, from 0 at the horizon to 1 overhead.
Colour Gradient(float height);
} // namespace sky
