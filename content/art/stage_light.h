#pragma once

#include "art/colour.h"
#include "core/maths.h"

#include <array>

// The light of the one long evening. The game lights cars with the same numbers, which it finds in the
// database's weather and in each stage's lighting/sh_w1.ini: so they stand in the light of their ground.
namespace stage_light
{
// The sky as spherical harmonics (1, y, z, x) for red, green and blue, without the sun.
const std::array<Vector4, 3>& Sky();

// On a white thing that faces along the normal. `sky` and `sun` are how much of both reaches it.
Colour On(const Vector3& normal, float sky, float sun);
// The same for the ground. The low sun would leave it dull, so its light comes in steeper.
Colour OnGround(const Vector3& normal, float sky, float sun);
} // namespace stage_light
