#pragma once

#include "core/maths.h"

#include <cstdint>

class ShaderConstants;

// The sun and the ambient light. Each surface scales both by its draw word.
class Lights
{
public:
    void SetSun(const Vector3& direction, const Vector3& colour);
    // First-order spherical harmonics, with the coefficients (1, y, z, x) for each channel.
    void SetAmbient(const Vector3& base, float scale, const Vector4& red, const Vector4& green,
                    const Vector4& blue);
    void SetSecondary(const Vector4& colour) { secondary_ = colour; }
    const Vector4& Secondary() const { return secondary_; }

    // Bits 16 to 23 of the draw word scale the ambient light, bits 24 to 31 the sun.
    void Upload(uint32_t drawWord, ShaderConstants& constants) const;

private:
    Vector4 sunColour_{1, 1, 1, 1};
    Vector3 sunDirection_{1, 0, 0};
    Vector4 ambientBase_;
    Vector4 ambient_[3]; // red, green, blue: the dot product with a normal (x, y, z, 1) gives the light
    Vector4 secondary_;
};
