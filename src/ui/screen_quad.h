#pragma once

#include "core/maths.h"

#include <array>
#include <cstdint>

// A part of a picture, in shares of it.
struct PicturePart
{
    float u = 0.0f, v = 0.0f, width = 1.0f, height = 1.0f;
};

// Both begin at the left upper corner and go clockwise.
using QuadCorners = std::array<Vector2, 4>;
using QuadColours = std::array<uint32_t, 4>; // ARGB

// With the sprite material that is set. The corners lie on whole pixels, so that neighbours meet;
// `unit` is the size in pixels of what they count.
void AddScreenQuad(const QuadCorners& corners, const Vector2& unit, const QuadColours& colours,
                   const PicturePart& part = {});
