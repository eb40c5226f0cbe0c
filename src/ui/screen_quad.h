#pragma once

#include "core/maths.h"

#include <array>
#include <cstdint>

// A part of an image, as fractions of its size.
struct PicturePart
{
    float u = 0.0f, v = 0.0f, width = 1.0f, height = 1.0f;
};

// Both go clockwise from the top left corner.
using QuadCorners = std::array<Vector2, 4>;
using QuadColours = std::array<uint32_t, 4>; // ARGB

// Uses the current sprite material. Corners snap to whole pixels, so that neighbours meet without a gap;
// `unit` is the size in pixels of what they count in.
void AddScreenQuad(const QuadCorners& corners, const Vector2& unit, const QuadColours& colours,
                   const PicturePart& part = {});
