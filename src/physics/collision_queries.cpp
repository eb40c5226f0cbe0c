/*
 * Gathers mesh triangles near a box into a caller's array, and tests a moving or resting sphere
 * against such an array. Both box queries walk the mesh's grid with a quantised box, drop
 * triangles that fail the class test, unpack the rest, compare real coordinates, and stop once the
 * array is full. The sweep passes its whole list through one SphereSweep, where an earlier hit
 * replaces a later one. A path of almost no length goes to the overlap test instead, which stops
 * at the first touch.
 */
#include "physics/collision_queries.h"

#include "physics/mesh_collider.h"
#include "physics/mesh_walk.h"

#include <algorithm>

namespace
{
constexpr int kMaxBoxTriangles = 1024;

MeshTriangle Unpacked(const CollisionMesh& mesh, const CollisionMesh::PackedTriangle& triangle)
{
    return {
        triangle.surface,
        triangle.edgeFlags,
        triangle.flags,
        {mesh.Corner(triangle.vertex[0]), mesh.Corner(triangle.vertex[1]), mesh.Corner(triangle.vertex[2])}};
}

// Whether the values of the three corners overlap the range, or touch it.
bool Reaches(float a, float b, float c, float min, float max)
{
    return std::min({a, b, c}) <= max && std::max({a, b, c}) >= min;
}

// Compares extents along the world's axes, then along the box's own. The triangle's normal and the
// cross products of edges are not tried, so a triangle passing close to an edge of the box can be
// accepted without touching it.
bool TriangleTouchesBox(const Vector3 (&corner)[3], const BoxFrame& box)
{
    for (int k = 0; k < 3; ++k)
        if (!Reaches(corner[0][k], corner[1][k], corner[2][k], box.centre[k] - box.bounds[k],
                     box.centre[k] + box.bounds[k]))
            return false;
    const Vector3 q[3] = {box.ToBox(corner[0]), box.ToBox(corner[1]), box.ToBox(corner[2])};
    for (int k = 0; k < 3; ++k)
        if (!Reaches(q[0][k], q[1][k], q[2][k], -box.half[k], box.half[k]))
            return false;
    return true;
}

// The first contact between a moving sphere and the front of a triangle.
class SphereSweep
{
public:
    SphereSweep(const Segment& path, float radius, float t, SphereHit& hit)
        : path_(path), radius_(radius), best_(t), hit_(hit)
    {
    }

    void Test(const MeshTriangle& triangle)
    {
        const Vector3 &c0 = triangle.corner[0], &c1 = triangle.corner[1], &c2 = triangle.corner[2];
        const Vector3 across = Cross(c1 - c0, c2 - c0);
        // Drops triangles that the path runs parallel to or meets from behind. One without area
        // has a zero cross product and ends here too, before the normalisation and the division.
        if (!(Dot(across, path_.direction) < 0.0f))
            return;
        const Vector3 normal = Normalized(across);
        // The time when the centre is one radius in front of the plane. For a plane at height 0
        // facing up, radius 1, a start at height 5 and a path 8 downwards: (1 + 0 - 5) / -8 = 0.5.
        const float t =
            (radius_ + Dot(normal, c0) - Dot(normal, path_.origin)) / Dot(normal, path_.direction);
        // The sphere cannot reach an edge before it reaches the plane, so a plane time of best_ or
        // later rules out the edges as well.
        if (!(t >= 0.0f && t < best_))
            return;

        const Vector3 onPlane = path_.origin + path_.direction * t - normal * radius_;
        if (PointInTriangle(c0, onPlane, c1, c2))
        {
            best_ = t;
            hit_ = {onPlane, normal, normal, static_cast<uint8_t>(triangle.surface)};
            hasHit_ = true;
            isEdge_ = false;
            return;
        }
        // The sphere meets the plane outside the triangle but may still touch an edge later. With
        // edgeFlags 5, bits 0 and 2 are set and just the edge from corner 1 to corner 2 is swept.
        for (int i = 0; i < 3; ++i)
        {
            const Vector3& start = triangle.corner[i];
            const Segment edge{start, triangle.corner[(i + 1) % 3] - start};
            if (triangle.edgeFlags >> i & 1 || !SweepSphereEdge(edge, path_, hit_.point, best_, radius_))
                continue;
            hit_.triangleNormal = normal;
            hit_.surface = static_cast<uint8_t>(triangle.surface);
            hasHit_ = isEdge_ = true;
        }
    }

    bool Finish(float& t, bool wantNormal)
    {
        t = best_;
        // Left until the end because a later triangle may still replace an edge hit. Face hits
        // already have their contact normal.
        if (hasHit_ && isEdge_ && wantNormal)
            hit_.contactNormal = Normalized(path_.origin + path_.direction * t - hit_.point);
        return hasHit_;
    }

private:
    const Segment& path_;
    float radius_;
    float best_;
    SphereHit& hit_;
    bool hasHit_ = false;
    bool isEdge_ = false;
};
} // namespace

int CollisionMesh::CollectTrianglesInBox(const Box& box, const PhysicsSurface* surfaces,
                                         std::span<MeshTriangle> out, uint32_t mask) const
{
    const Vector3 min = box.centre - box.half, max = box.centre + box.half;
    size_t count = 0;
    // The visitor writes before it compares count with the size, so an empty array must be turned
    // away first.
    if (out.empty())
        return 0;
    VisitTriangles(
        *this, Quantised(min, max), mask, kMaxBoxTriangles, [](const GridBox&) { return true; },
        [&](const PackedTriangle& packed)
        {
            if (!HasClass(packed, surfaces, mask))
                return true;
            const MeshTriangle triangle = Unpacked(*this, packed);
            for (int k = 0; k < 3; ++k)
                if (!Reaches(triangle.corner[0][k], triangle.corner[1][k], triangle.corner[2][k], min[k],
                             max[k]))
                    return true;
            out[count++] = triangle;
            return count < out.size();
        });
    return static_cast<int>(count);
}

int CollisionMesh::CollectTrianglesInOrientedBox(const Box& box, const Matrix4& pose,
                                                 const PhysicsSurface* surfaces, std::span<MeshTriangle> out,
                                                 uint32_t mask) const
{
    const BoxFrame frame(box, pose);
    size_t count = 0;
    if (out.empty())
        return 0;
    VisitTriangles(
        *this, Quantised(frame.centre - frame.bounds, frame.centre + frame.bounds), mask, kMaxBoxTriangles,
        [&](const GridBox& leaf) { return frame.OverlapsGridBox(leaf, gridToWorld_); },
        [&](const PackedTriangle& packed)
        {
            if (!HasClass(packed, surfaces, mask))
                return true;
            const MeshTriangle triangle = Unpacked(*this, packed);
            if (TriangleTouchesBox(triangle.corner, frame))
                out[count++] = triangle;
            return count < out.size();
        });
    return static_cast<int>(count);
}

bool SweepSphereAgainstTriangles(std::span<const MeshTriangle> triangles, const Segment& path, float radius,
                                 float& t, SphereHit& hit, bool wantNormal)
{
    // Below a length of about 0.03 the sphere counts as resting. A touch then gives t = 0 whatever
    // t was passed in; without one, t stays unchanged.
    if (LengthSq(path.direction) < 0.001f)
    {
        if (!SphereOverlapsTriangles(triangles, path.origin, radius, hit, wantNormal))
            return false;
        t = 0.0f;
        return true;
    }
    SphereSweep sweep(path, radius, t, hit);
    for (const MeshTriangle& triangle : triangles)
        sweep.Test(triangle);
    return sweep.Finish(t, wantNormal);
}

bool SphereOverlapsTriangles(std::span<const MeshTriangle> triangles, const Vector3& centre, float radius,
                             SphereHit& hit, bool wantNormal)
{
    for (const MeshTriangle& triangle : triangles)
    {
        const Vector3& c0 = triangle.corner[0];
        const Vector3 e0 = triangle.corner[1] - c0, e1 = triangle.corner[2] - c0;
        if (PointTriangleDistanceSq(centre, e0, e1, &hit.point, c0) > radius * radius)
            continue;
        hit.triangleNormal = Normalized(Cross(e0, e1));
        hit.surface = static_cast<uint8_t>(triangle.surface);
        const Vector3 away = centre - hit.point;
        // With the centre within 0.001 of the triangle, the direction between them is too short to
        // use, so the triangle's normal stands in.
        if (wantNormal)
            hit.contactNormal = LengthSq(away) <= 1e-6f ? hit.triangleNormal : Normalized(away);
        return true;
    }
    return false;
}
