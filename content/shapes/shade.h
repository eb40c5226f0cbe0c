#pragma once

#include "shapes/mesh.h"

#include <vector>

// A bounding volume hierarchy of a stage's triangles, to find out what is in the shade.
class Shade
{
public:
    explicit Shade(const std::vector<Patch>& patches);

    // Whether anything is in the way, up to `reach` lengths of the direction. `from` should be slightly above
    // its own surface.
    bool IsHidden(const Vector3& from, const Vector3& direction, float reach = 1e9f) const;

private:
    struct Triangle
    {
        Vector3 corner, edge1, edge2;
    };
    struct Node
    {
        Vector3 minimum, maximum;
        uint32_t first; // triangle, or the first of two child nodes
        uint32_t count; // of triangles; 0 if it has child nodes
    };

    void Split(size_t node, size_t first, size_t last);

    std::vector<Triangle> triangles_;
    std::vector<Node> nodes_;
};
