#pragma once

#include "render/material.h"
#include "render/surface.h"
#include "support/device.h"

#include <gmock/gmock.h>

#include <string>

// Colours that differ by no more than rounding. Ignores alpha.
MATCHER_P(IsColour, expected, "")
{
    for (int shift = 0; shift < 24; shift += 8)
    {
        const int difference =
            static_cast<int>(arg >> shift & 255) - static_cast<int>(expected >> shift & 255);
        if (difference < -1 || difference > 1)
            return false;
    }
    return true;
}

// A texture of one colour.
TextureRef PlainTexture(KDX9Device& device, uint32_t argb);

// Fills the whole target with the material at the given depth (0 to 1), with identity matrices; clockwise on
// the screen unless turned.
void Fill(KDX9Device& device, Material& material, uint32_t vertexColour = 0xFFFFFFFF, float depth = 0.5f,
          bool turned = false, uint32_t drawWord = 0);

// Writes an effect into the working folder whose pixels have the colour of the HLSL expression.
// `declarations` precede the functions; `v` in the expression is the result of the vertex function.
std::string WriteEffect(const std::string& name, const std::string& declarations,
                        const std::string& vertexValue, const std::string& pixelColour = "v");
