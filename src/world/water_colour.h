#pragma once

#include "core/maths.h"

#include <cstdint>

class MersenneTwister;
class Sky;

// The look of water: what it has of its own beside the sky that it mirrors.
struct WaterColours
{
    // Of its body: for one who looks straight down, and level.
    Vector3 down{0.1f, 0.2f, 0.3f}, level{0.2f, 0.3f, 0.3f};
    Vector2 background{0.2f, 0.5f}; // how much of the ground shines through: level, and straight down
    Vector2 variance{0.1f, 0.5f};   // how rough it is, and how much it turns towards the eye
    Vector3 sunlight;               // of the highlight
};

// A view that meets a surface with the given normal, on the other side of it. Both vectors point away from
// the surface, towards the viewer.
Vector3 RefractDirection(const Vector3& normal, const Vector3& view, float ratio);

// An ARGB word with the colour multiplied by the opacity already, for the direction from the water up to
// the eye. Directions that point down are those of rough water, and draw two numbers.
uint32_t WaterColorForDirection(Vector3 direction, const Sky& sky, const WaterColours& water,
                                const Vector3& towardsSun, MersenneTwister& random);
