#pragma once

#include "core/byte_reader.h"
#include "core/maths.h"
#include "physics/box.h"
#include "physics/collision_queries.h"

#include <cstdint>
#include <span>
#include <string>

// The solid triangles of a track, as stored in geometry/track_cdb2.gen: a tree over an integer grid, whose
// leaves hold packed triangles. Loading checks everything, so queries need no checks. Masks are made of
// CollisionClass.
class CollisionMesh
{
public:
    void Load(const std::string& path);
    void Read(Bytes file, const std::string& path);

    // Both return the number of triangles written, which is limited by `out`.
    int CollectTrianglesInBox(const Box& box, const PhysicsSurface* surfaces, std::span<MeshTriangle> out,
                              uint32_t mask) const;
    // The box is in the pose's frame.
    int CollectTrianglesInOrientedBox(const Box& box, const Matrix4& pose, const PhysicsSurface* surfaces,
                                      std::span<MeshTriangle> out, uint32_t mask) const;

    // Whether the ray hits a triangle; `hit` may be null.
    bool CastRay(const RayQuery& query, const Vector3& origin, const Vector3& direction, RayHit* hit,
                 uint32_t mask) const;
    // No caller in the game.
    bool TraceRay(const RayQuery& query, const Vector3& origin, const Vector3& direction, RayHit* hit,
                  uint32_t mask) const
    {
        return CastRay(query, origin, direction, hit, mask);
    }

    // The rest is for the queries and the body collider (mesh_walk.h).

    // The most leaves that a query examines, and the most triangles in a leaf.
    static constexpr int kMaxLeaves = 255;
    static constexpr int kMaxLeafTriangles = 127;
    // Deeper trees are refused, so that a walk can do with a fixed stack.
    static constexpr int kMaxDepth = 64;

    struct Node
    {
        uint32_t word0;
        uint32_t word1;

        bool IsLeaf() const { return (word0 & 3) == 3; }
        bool HasClass(uint32_t mask) const { return (word0 & (mask << 2)) != 0; }
        // Inner nodes: the first child ends at lowSplit, the second begins at highSplit.
        int Axis() const { return word0 & 3; }
        uint32_t FirstChild() const { return word0 >> 11; } // in units of eight bytes
        int16_t LowSplit() const { return static_cast<int16_t>(word1); }
        int16_t HighSplit() const { return static_cast<int16_t>(word1 >> 16); }
        // Leaves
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
        uint32_t vertex[3]; // offsets into the vertex pool, in words
        uint8_t surface;
        uint8_t edgeFlags;
        uint8_t flags;
    };

    const Node* Tree() const { return reinterpret_cast<const Node*>(file_.data() + kHeaderSize); }
    const GridBox& Root() const { return root_; }
    const Vector3& GridToWorld() const { return gridToWorld_; }
    const Vector3& WorldToGrid() const { return worldToGrid_; }
    GridBox Quantised(const Vector3& min, const Vector3& max) const;
    // Unpacks the leaf's first triangles, at most `budget`. Returns their number.
    int DecodeLeaf(const Node& leaf, PackedTriangle* out, int budget) const;
    Vector3 Corner(uint32_t vertex) const;
    const std::byte* Vertex(uint32_t vertex) const { return vertices_ + 2 * size_t{vertex}; }

private:
    static constexpr size_t kHeaderSize = 64;

    void CheckTree(ByteReader& file, size_t nodeCount) const;
    void CheckLeaf(ByteReader& file, const Node& leaf) const;

    Bytes file_;
    GridBox root_{{1, 1, 1}, {0, 0, 0}}; // inverted: an empty mesh matches no query
    Vector3 gridToWorld_;
    Vector3 worldToGrid_;
    const std::byte* triangles_ = nullptr;
    const std::byte* vertices_ = nullptr;
};
