#pragma once

#include "art/daylight.h"

#include <array>

// The light of a time of day on things. The game lights cars with the same numbers, which it finds in the
// database's weather and in each stage's lighting/sh_w1.ini: so they stand in the light of their ground.
class StageLight
{
public:
    explicit StageLight(const Daylight& day);

    // The sky as spherical harmonics (1, y, z, x) for red, green and blue, without the sun.
    const std::array<Vector4, 3>& Sky() const { return sky_; }

    // On a white thing that faces along the normal. `sky` and `sun` are how much of both reaches it.
    Colour On(const Vector3& normal, float sky, float sun) const;
    // The same for the ground. A low sun would leave it dull, so its light comes in steeper.
    Colour OnGround(const Vector3& normal, float sky, float sun) const;

private:
    Colour Lit(const Vector3& normal, float skyShare, float sunlight) const;

    std::array<Vector4, 3> sky_{};
    Vector3 towardsSun_;
    Colour sunlight_;
};

// Water swallows the light on its way down, red first. Seen from the side it is clear, and without this
// one would look at a meadow.
Colour UnderWater(const Colour& light, float depth);
