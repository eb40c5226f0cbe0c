#pragma once

#include "core/maths.h"
#include "render/material.h"

#include <cstdint>

// Menus and the HUD are laid out on a virtual screen of 640 x 480 units.
constexpr float kVirtualWidth = 640.0f, kVirtualHeight = 480.0f;

// Pixels per unit, horizontally and vertically.
Vector2 ScreenScale();
// The same for units that are square on any screen, so that circles stay round.
Vector2 SquareScale();

// Changes the size of a unit while it exists. The HUD of a race has its own.
class ScreenUnit
{
public:
    explicit ScreenUnit(Vector2 pixels);
    ~ScreenUnit();
    ScreenUnit(const ScreenUnit&) = delete;
    ScreenUnit& operator=(const ScreenUnit&) = delete;
};

// Multiplies the colour's own alpha by `alpha`, 0 to 1.
inline uint32_t WithAlpha(uint32_t colour, float alpha)
{
    return (colour & 0xFFFFFF) | static_cast<uint32_t>(std::lrint(static_cast<float>(colour >> 24) * alpha))
                                     << 24;
}

// Red, green, blue and alpha of an ARGB colour, from 0 to 1.
inline Vector4 ChannelsOf(uint32_t colour)
{
    return {(colour >> 16 & 255) / 255.0f, (colour >> 8 & 255) / 255.0f, (colour & 255) / 255.0f,
            (colour >> 24) / 255.0f};
}

// Interpolates each channel separately.
uint32_t MixColours(uint32_t from, uint32_t to, float share);

// For blended rectangles and lines in their own colours.
Material PlainMaterial();
