#pragma once

#include "render/render_device.h"

#include <span>
#include <vector>

// Batches textured ribbons and quads in the world, and draws them with one material. They form a single
// strip, joined by degenerate triangles. Keep the object, as it reuses its memory.
class SpriteStrip
{
public:
    void Clear() { vertices_.clear(); }
    bool IsEmpty() const { return vertices_.empty(); }
    // Pairs of left and right vertices.
    void AddRibbon(std::span<const SpriteVertex> vertices);
    void AddQuad(const SpriteVertex (&corners)[4]); // in order around the quad
    void Draw(Material& material);

private:
    std::vector<SpriteVertex> vertices_;
};
