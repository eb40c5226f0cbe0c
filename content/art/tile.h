#pragma once

#include "art/canvas.h"

#include <cstdint>

// For square textures that tile.
constexpr int kTileSide = 512; // units

// Noise that tiles with the texture, with `bumps` from edge to edge.
float Seamless(float x, float y, int bumps, int octaves, uint32_t seed);

// Draws it again beyond each edge that it may cross.
void FillRepeated(Canvas& canvas, const Path& path, const Colour& colour, float opacity = 1.0f);
