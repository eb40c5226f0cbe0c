#pragma once

#include "shapes/mesh.h"

#include <vector>

// Finds out what stands in the light: all triangles of a stage, in boxes within boxes.
class Shade
{
public:
    explicit Shade(const std::vector<Patch>& patches);

    // Whether anything lies on the way, up to so many lengths of the direction. `from` keeps a little
    // distance from its own surface.
    bool IsHidden(const Vector3& from, const Vector3& direction, float reach = 1e9f) const;

private:
    struct Triangle
    {
        Vector3 corner, edge1, edge2;
    };
    struct Node
    {
        Vector3 minimum, maximum;
        uint32_t first; // triangle, or the first of two nodes
        uint32_t count; // of triangles; 0 for a node with two nodes
    };

    void Split(size_t node, size_t first, size_t last);

    std::vector<Triangle> triangles_;
    std::vector<Node> nodes_;
};
