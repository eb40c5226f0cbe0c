#pragma once

#include "core/sse.h"
#include "physics/collision_mesh.h"

// Calls visit(leaf, its box) for the leaves with triangles that overlap the query's box, depth first and the
// lower child first, until it returns false. Nodes without any class of the mask are skipped.
template <typename Visit>
void WalkMesh(const CollisionMesh& mesh, const CollisionMesh::GridBox& query, uint32_t mask, Visit&& visit)
{
    struct Place
    {
        uint32_t node;
        CollisionMesh::GridBox box;
    };
    for (int k = 0; k < 3; ++k)
        if (query.min[k] > mesh.Root().max[k] || query.max[k] < mesh.Root().min[k])
            return;

    const CollisionMesh::Node* const tree = mesh.Tree();
    Place pending[CollisionMesh::kMaxDepth];
    int count = 0;
    pending[count++] = {0, mesh.Root()};
    while (count > 0)
    {
        Place at = pending[--count];
        for (;;)
        {
            const CollisionMesh::Node& node = tree[at.node];
            if (!node.HasClass(mask))
                break;
            if (node.IsLeaf())
            {
                if (node.Count() != 0 && !visit(node, at.box))
                    return;
                break;
            }
            const int axis = node.Axis();
            const bool lower = query.min[axis] <= node.LowSplit(),
                       upper = query.max[axis] >= node.HighSplit();
            if (!lower && !upper)
                break;
            at.node = node.FirstChild() + !lower;
            if (lower && upper)
            {
                pending[count] = {at.node + 1, at.box};
                pending[count++].box.min[axis] = node.HighSplit();
            }
            (lower ? at.box.max : at.box.min)[axis] = lower ? node.LowSplit() : node.HighSplit();
        }
    }
}

// Tests the bounds of triangles against a grid box, using the 16-bit coordinates stored in the file. This
// rejects most triangles near a query.
class GridFilter
{
public:
    GridFilter(const CollisionMesh& mesh, const CollisionMesh::GridBox& box)
        : GridFilter(mesh, _mm_set_epi32(0, box.min[2], box.min[1], box.min[0]),
                     _mm_set_epi32(0, box.max[2], box.max[1], box.max[0]))
    {
    }
    GridFilter(const CollisionMesh& mesh, __m128i min, __m128i max)
        : mesh_(mesh), min_(_mm_packs_epi32(min, min)), max_(_mm_packs_epi32(max, max))
    {
    }

    bool Passes(const CollisionMesh::PackedTriangle& triangle) const
    {
        const __m128i a = Load(triangle.vertex[0]), b = Load(triangle.vertex[1]),
                      c = Load(triangle.vertex[2]);
        const __m128i above = _mm_cmpgt_epi16(_mm_min_epi16(_mm_min_epi16(a, b), c), max_);
        const __m128i below = _mm_cmpgt_epi16(min_, _mm_max_epi16(_mm_max_epi16(a, b), c));
        return (_mm_movemask_epi8(_mm_or_si128(above, below)) & 0x3F) == 0; // two bytes per axis
    }

private:
    __m128i Load(uint32_t vertex) const
    {
        return _mm_loadl_epi64(reinterpret_cast<const __m128i*>(mesh_.Vertex(vertex)));
    }

    const CollisionMesh& mesh_;
    __m128i min_, max_;
};

// Calls visit(triangle) for the triangles whose bounds overlap the query's box, until it returns false. Only
// leaves for which takeLeaf(their box) is true are examined, and of all their triangles only the first
// maxTriangles.
template <typename TakeLeaf, typename Visit>
void VisitTriangles(const CollisionMesh& mesh, const CollisionMesh::GridBox& query, uint32_t mask,
                    int maxTriangles, TakeLeaf&& takeLeaf, Visit&& visit)
{
    const GridFilter filter(mesh, query);
    int leavesLeft = CollisionMesh::kMaxLeaves;
    int trianglesLeft = maxTriangles;
    WalkMesh(mesh, query, mask,
             [&](const CollisionMesh::Node& leaf, const CollisionMesh::GridBox& box)
             {
                 if (!takeLeaf(box))
                     return true;
                 CollisionMesh::PackedTriangle triangles[CollisionMesh::kMaxLeafTriangles];
                 const int count = mesh.DecodeLeaf(leaf, triangles, trianglesLeft);
                 for (int i = 0; i < count; ++i)
                     if (filter.Passes(triangles[i]) && !visit(triangles[i]))
                         return false;
                 trianglesLeft -= count;
                 return trianglesLeft > 0 && --leavesLeft > 0;
             });
}

inline bool HasClass(const CollisionMesh::PackedTriangle& triangle, const PhysicsSurface* surfaces,
                     uint32_t mask)
{
    return (mask & CollideMapped && triangle.flags & 1) || surfaces[triangle.surface].collisionMask & mask;
}
