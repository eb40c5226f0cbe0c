#pragma once

#include "core/maths.h"

#include <cstdint>

class MersenneTwister;
class Sky;

// The look of water, apart from the sky it reflects.
struct WaterColours
{
    // Colour of the water when looking straight down, and horizontally.
    Vector3 down{0.1f, 0.2f, 0.3f}, level{0.2f, 0.3f, 0.3f};
    Vector2 background{0.2f, 0.5f}; // how much of the ground is visible: horizontally, and straight down
    Vector2 variance{0.1f, 0.5f};   // roughness, and how far the surface turns towards the viewer
    Vector3 sunlight;               // colour of the highlight
};

// Refracts a view direction at a surface. Both vectors point away from the surface, towards the viewer.
Vector3 RefractDirection(const Vector3& normal, const Vector3& view, float ratio);

// ARGB with premultiplied alpha, for a direction from the water up to the viewer. Directions pointing down
// mean rough water, and draw two random numbers.
uint32_t WaterColorForDirection(Vector3 direction, const Sky& sky, const WaterColours& water,
                                const Vector3& towardsSun, MersenneTwister& random);
