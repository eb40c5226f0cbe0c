#pragma once

#include "art/canvas.h"
#include "art/style.h"

#include <array>
#include <cstdint>

// The sprites that trees are built from: each is drawn once, in light tones, and tinted by the tree. They are
// in trees.dds, a grid of 16 x 16 cells.
namespace foliage
{
// Every meadow uses the same two greens.
inline constexpr Colour kGrassDark = Mix(Mix(style::kPine, style::kLagoon, 0.45f), style::kSun, 0.2f),
                        kGrassLight = Mix(kGrassDark, style::kSun, 0.32f);

enum class Sprite
{
    Bough, // a pine's skirt of needles
    OtherBough,
    Tip,
    Core, // the darkness between the boughs
    Leaves,
    OtherLeaves,
    Strands, // a willow's, down to the ground
    Trunk,
    BirchTrunk,
    PineFromAfar,
    LeafyFromAfar,
    BirchFromAfar,
    WillowFromAfar,
};

using Cells = std::array<uint8_t, 4>; // left, top, right, bottom
Cells CellsOf(Sprite sprite);

// `half` is half the width and height, in the canvas's units. The images for distant trees are drawn from the
// other sprites.
void Draw(Canvas& canvas, Sprite sprite, Vector2 centre, Vector2 half, const Colour& tint);
} // namespace foliage
