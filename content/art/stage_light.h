#pragma once

#include "art/daylight.h"

#include <array>

// How a time of day lights things. The game lights cars with nearly the same numbers, from the weather in the
// database and each stage's lighting/sh_w1.ini, so that they match the ground they stand on.
class StageLight
{
public:
    explicit StageLight(const Daylight& day);

    // The sky as spherical harmonics (1, y, z, x) for red, green and blue, without the sun.
    const std::array<Vector4, 3>& Sky() const { return sky_; }

    // The light on a white surface with this normal. `sky` and `sun` are how much of each reaches it.
    Colour On(const Vector3& normal, float sky, float sun) const;
    // The same for the ground. A low sun would leave it dull, so its light arrives at a steeper angle.
    Colour OnGround(const Vector3& normal, float sky, float sun) const;

private:
    Colour Lit(const Vector3& normal, float skyShare, float sunlight) const;

    std::array<Vector4, 3> sky_{};
    Vector3 towardsSun_;
    Colour sunlight_;
};

// Water absorbs light on its way down, red first. Seen from the side it is clear, and without this it would
// look like a meadow.
Colour UnderWater(const Colour& light, float depth);
