#pragma once

#include "art/daylight.h"

#include <array>

// The sky at a time of day, for the sky box, the reflections in car paint and the light from below. Clouds
// and woods are the expensive part and do not depend on the time, so callers that need every time of day
// compute them once.
namespace sky
{
// The colour in a direction; y points up. Below the horizon is the ground.
Colour At(const Daylight& day, const Vector3& direction);

// How dense the clouds are in a normalised direction.
float CloudsAt(const Vector3& direction);

// The same without the hills, which the game draws in front of it.
class Air
{
public:
    explicit Air(const Daylight& day);
    // `clouds` is the density in that direction.
    Colour At(const Vector3& direction, float clouds) const;

private:
    const Daylight& day_;
    Vector3 sun_, right_, up_;
};

constexpr size_t kRidgeCount = 3; // one behind the other

// The tops of the hills at an azimuth, which runs from 0 to 1 around the horizon. Slopes are tangents of the
// angle above it.
struct Skyline
{
    explicit Skyline(float azimuth);
    float Highest() const; // above it there is only sky

    float azimuth;
    std::array<float, kRidgeCount> tops; // slopes
    float pines;                         // height of the firs on the nearest ridge
};

// The hills at one point, and the hazy land in front of them.
struct Land
{
    Land(const Skyline& skyline, float slope);
    // Transparent above the hills.
    Colour At(const Daylight& day) const;

    float slope;
    std::array<float, kRidgeCount> cover{}, woods{}; // from 0 to 1
    float pines{};                                   // the firs' addition to the nearest ridge's cover
    float plainWood;
};

// The colour without sun, clouds and hills, from 0 at the horizon to 1 overhead.
Colour Gradient(const Daylight& day, float height);
} // namespace sky
