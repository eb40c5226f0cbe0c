#pragma once

#include "core/maths.h"

#include <array>
#include <cstdint>
#include <string>

// What is bright glows.
struct Glow
{
    bool ofColours = false; // else of brightness, whatever its colour
    float threshold = 0.0f;
    float strength = 0.0f;
    Vector4 weights; // of the glow when it is added to the picture
};

// Shifts the picture's colours by their brightness: two plain colours and two ramps of
// 256 colours, of which each first one is added and each second one taken away.
class ColourRamps
{
public:
    static constexpr int kLength = 256;

    void Load(const std::string& added, const std::string& takenAway);
    // The factors belong to the two colours, then to the two ramps.
    void Set(const Vector4& added, const Vector4& takenAway, const float (&factors)[4]);

    // ARGB words in which 128 changes nothing.
    std::array<uint32_t, kLength> Texels() const;

private:
    using Ramp = std::array<Vector4, kLength>;

    Vector4 colours_[2];
    float factors_[4]{};
    Ramp ramps_[2]{};
};

// What the race asks of the picture after its scene is drawn.
struct PostParameters
{
    Glow glow;
    ColourRamps ramps;
    float weights[4]{}; // the first is how much speed blurs the picture
};
