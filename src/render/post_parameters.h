#pragma once

#include "core/maths.h"

#include <array>
#include <cstdint>
#include <string>

// Bloom: bright areas glow.
struct Glow
{
    bool ofColours = false; // otherwise of brightness, regardless of colour
    float threshold = 0.0f;
    float strength = 0.0f;
    Vector4 weights; // of the glow when it is added to the frame
};

// Colour grading by brightness, with two plain colours and two ramps of 256 colours. The first of each is
// added, the second subtracted.
class ColourRamps
{
public:
    static constexpr int kLength = 256;

    void Load(const std::string& added, const std::string& takenAway);
    // The factors are for the two colours, then the two ramps.
    void Set(const Vector4& added, const Vector4& takenAway, const float (&factors)[4]);

    // ARGB words; 128 means no change.
    std::array<uint32_t, kLength> Texels() const;

private:
    using Ramp = std::array<Vector4, kLength>;

    Vector4 colours_[2];
    float factors_[4]{};
    Ramp ramps_[2]{};
};

// Effects that the race applies to a finished frame.
struct PostParameters
{
    Glow glow;
    ColourRamps ramps;
    float weights[4]{}; // the first one is the strength of the motion blur
};
