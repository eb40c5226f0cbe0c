#pragma once

#include "render/render_device.h"

#include <span>
#include <vector>

// Textured ribbons and quads in the world, gathered and drawn at once with one material. They
// lie in one strip, joined by triangles without an area. Keep it: it reuses its memory.
class SpriteStrip
{
public:
    void Clear() { vertices_.clear(); }
    bool IsEmpty() const { return vertices_.empty(); }
    // Pairs of vertices, left and right.
    void AddRibbon(std::span<const SpriteVertex> vertices);
    void AddQuad(const SpriteVertex (&corners)[4]); // one after the other around it
    void Draw(Material& material);

private:
    std::vector<SpriteVertex> vertices_;
};
