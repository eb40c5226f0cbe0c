#pragma once

#include "core/byte_reader.h"
#include "core/maths.h"
#include "physics/box.h"
#include "physics/collision_queries.h"

#include <cstdint>
#include <span>
#include <string>

// The triangles of a stage that can be touched, as they lie in its file
// geometry/track_cdb2.gen: a tree over a grid of whole numbers whose leaves hold
// packed triangles. Loading checks everything, so that the queries need not.
// Masks are CollisionClass.
class CollisionMesh
{
public:
    void Load(const std::string& path);
    void Read(Bytes file, const std::string& path);

    // Each gives the number of triangles that it wrote, at most the room there is.
    int CollectTrianglesInBox(const Box& box, const PhysicsSurface* surfaces, std::span<MeshTriangle> out,
                              uint32_t mask) const;
    // The box lies in the frame of the pose.
    int CollectTrianglesInOrientedBox(const Box& box, const Matrix4& pose, const PhysicsSurface* surfaces,
                                      std::span<MeshTriangle> out, uint32_t mask) const;

    // Whether the ray meets a triangle; `hit` may be null. Cameras call it TraceRay.
    bool CastRay(const RayQuery& query, const Vector3& origin, const Vector3& direction, RayHit* hit,
                 uint32_t mask) const;
    bool TraceRay(const RayQuery& query, const Vector3& origin, const Vector3& direction, RayHit* hit,
                  uint32_t mask) const
    {
        return CastRay(query, origin, direction, hit, mask);
    }

    // What follows serves the queries and the body collider (mesh_walk.h).

    // Most leaves that a query looks into, and most triangles in a leaf.
    static constexpr int kMaxLeaves = 255;
    static constexpr int kMaxLeafTriangles = 127;
    // Deeper trees are refused, so that a walk knows how much it may have to remember.
    static constexpr int kMaxDepth = 64;

    struct Node
    {
        uint32_t word0;
        uint32_t word1;

        bool IsLeaf() const { return (word0 & 3) == 3; }
        bool HasClass(uint32_t mask) const { return (word0 & (mask << 2)) != 0; }
        // Inner nodes. The first child ends at lowSplit, the second begins at highSplit.
        int Axis() const { return word0 & 3; }
        uint32_t FirstChild() const { return word0 >> 11; } // eight bytes each
        int16_t LowSplit() const { return static_cast<int16_t>(word1); }
        int16_t HighSplit() const { return static_cast<int16_t>(word1 >> 16); }
        // Leaves.
        int Encoding() const { return word0 >> 6 & 7; }
        uint32_t Triangles() const { return word0 >> 9; }
        int Count() const { return word1 & 0x7F; }
        uint8_t Surface() const { return word1 >> 7 & 0x3F; }
        uint32_t BaseVertex() const { return word1 >> 13; }
    };

    struct GridBox
    {
        int32_t min[3];
        int32_t max[3];
    };

    struct PackedTriangle
    {
        uint32_t vertex[3]; // words of the vertex pool
        uint8_t surface;
        uint8_t edgeFlags;
        uint8_t flags;
    };

    const Node* Tree() const { return reinterpret_cast<const Node*>(file_.data() + kHeaderSize); }
    const GridBox& Root() const { return root_; }
    const Vector3& GridToWorld() const { return gridToWorld_; }
    const Vector3& WorldToGrid() const { return worldToGrid_; }
    GridBox Quantised(const Vector3& min, const Vector3& max) const;
    // The leaf's first triangles, at most `budget`. Gives their number.
    int DecodeLeaf(const Node& leaf, PackedTriangle* out, int budget) const;
    Vector3 Corner(uint32_t vertex) const;
    const std::byte* Vertex(uint32_t vertex) const { return vertices_ + 2 * size_t{vertex}; }

private:
    static constexpr size_t kHeaderSize = 64;

    void CheckTree(ByteReader& file, size_t nodeCount) const;
    void CheckLeaf(ByteReader& file, const Node& leaf) const;

    Bytes file_;
    GridBox root_{{1, 1, 1}, {0, 0, 0}}; // inside out: an empty mesh meets no query
    Vector3 gridToWorld_;
    Vector3 worldToGrid_;
    const std::byte* triangles_ = nullptr;
    const std::byte* vertices_ = nullptr;
};
