#include "physics/collision_queries.h"

#include "physics/mesh_collider.h"
#include "physics/mesh_walk.h"

#include <algorithm>
#include <cstring>

namespace
{
constexpr int kMaxBoxTriangles = 1024;
constexpr int kMaxRayTriangles = 512;

MeshTriangle Unpacked(const CollisionMesh& mesh, const CollisionMesh::PackedTriangle& triangle)
{
    return {
        triangle.surface,
        triangle.edgeFlags,
        triangle.flags,
        {mesh.Corner(triangle.vertex[0]), mesh.Corner(triangle.vertex[1]), mesh.Corner(triangle.vertex[2])}};
}

// Whether the values of the three corners reach the range; touching counts.
bool Reaches(float a, float b, float c, float min, float max)
{
    return std::min({a, b, c}) <= max && std::max({a, b, c}) >= min;
}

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

// One ray on its way through the triangles.
class Ray
{
public:
    Ray(const CollisionMesh& mesh, const RayQuery& query, const Vector3& origin, const Vector3& direction,
        uint32_t mask)
        : mesh_(mesh), query_(query), origin_(origin), direction_(direction), mask_(mask),
          best_(query.maxDistance)
    {
    }

    // The grid box around the ray, one unit wider than it need be.
    CollisionMesh::GridBox Bounds() const
    {
        const Vector3 end = origin_ + direction_ * query_.maxDistance;
        Vector3 min, max;
        for (int k = 0; k < 3; ++k)
            min[k] = std::min(origin_[k], end[k]), max[k] = std::max(origin_[k], end[k]);
        CollisionMesh::GridBox box = mesh_.Quantised(min, max);
        for (int k = 0; k < 3; ++k)
            --box.min[k], ++box.max[k];
        return box;
    }

    // False when the search is over.
    bool Test(const CollisionMesh::PackedTriangle& triangle)
    {
        if (!HasClass(triangle, query_.surfaces, mask_))
            return true;
        const Vector3 c0 = mesh_.Corner(triangle.vertex[0]);
        const Vector3 e1 = mesh_.Corner(triangle.vertex[1]) - c0, e2 = mesh_.Corner(triangle.vertex[2]) - c0;
        const Vector3 p = Cross(direction_, e2);
        const float determinant = Dot(e1, p);
        if ((query_.oneSided ? determinant : std::fabs(determinant)) < 1e-6f)
            return true;
        const Vector3 s = origin_ - c0, q = Cross(s, e1);
        const float inverse = 1.0f / determinant;
        const float u = Dot(s, p) * inverse, v = Dot(direction_, q) * inverse, t = Dot(e2, q) * inverse;
        if (u < 0.0f || v < 0.0f || u + v > 1.0f || !(t > 0.0f && t < best_))
            return true;
        best_ = t;
        u_ = u;
        v_ = v;
        found_ = triangle;
        hasHit_ = true;
        return query_.nearest;
    }

    bool Answer(RayHit* hit) const
    {
        if (!hasHit_ || !hit)
            return hasHit_;
        hit->distance = best_;
        hit->surface = found_.surface;
        const MeshTriangle triangle = Unpacked(mesh_, found_);
        if (query_.wantNormal)
            hit->normal = Normalized(
                Cross(triangle.corner[1] - triangle.corner[0], triangle.corner[2] - triangle.corner[0]));
        if (query_.wantCorners)
            std::copy_n(triangle.corner, 3, hit->corners);
        if (query_.wantUV && found_.flags & 1)
            SetUV(*hit);
        return true;
    }

    float Distance() const { return best_; }

private:
    void SetUV(RayHit& hit) const
    {
        const float weight[3] = {1.0f - u_ - v_, u_, v_};
        hit.U = hit.V = 0.0f;
        for (int i = 0; i < 3; ++i)
        {
            uint16_t uv[2]; // behind x, y and z; 65535 is 1
            std::memcpy(uv, mesh_.Vertex(found_.vertex[i] + 3), sizeof uv);
            hit.U += weight[i] * uv[0] * (1.0f / 65535.0f);
            hit.V += weight[i] * uv[1] * (1.0f / 65535.0f);
        }
    }

    const CollisionMesh& mesh_;
    const RayQuery& query_;
    Vector3 origin_, direction_;
    uint32_t mask_;
    float best_;
    float u_ = 0.0f, v_ = 0.0f;
    CollisionMesh::PackedTriangle found_;
    bool hasHit_ = false;
};

// The endless ray against the boxes of the tree's nodes.
class RayAgainstBoxes
{
public:
    RayAgainstBoxes(const Vector3& gridToWorld, const Vector3& origin, const Vector3& direction)
        : gridToWorld_(gridToWorld), origin_(origin), direction_(direction)
    {
        for (int k = 0; k < 3; ++k)
            inverse_[k] = std::fabs(direction[k]) > 1e-9f ? 1.0f / std::fabs(direction[k]) : 1e9f;
    }

    bool Hits(const CollisionMesh::GridBox& box) const
    {
        Vector3 way, half;
        int entry = -1; // the side through which the ray comes last
        float t = -1.0f;
        for (int k = 0; k < 3; ++k)
        {
            const float min = (static_cast<float>(box.min[k]) - 1.0f) * gridToWorld_[k];
            const float max = (static_cast<float>(box.max[k]) + 1.0f) * gridToWorld_[k];
            half[k] = 0.5f * (max - min);
            way[k] = origin_[k] - 0.5f * (min + max);
            if (std::fabs(way[k]) <= half[k])
                continue;
            if (way[k] * direction_[k] > 0.0f)
                return false;
            const float reached = (std::fabs(way[k]) - half[k]) * inverse_[k];
            if (reached > t)
                t = reached, entry = k;
        }
        if (entry < 0)
            return true;
        for (int k = 0; k < 3; ++k)
            if (k != entry && !(std::fabs(way[k] + t * direction_[k]) <= half[k]))
                return false;
        return true;
    }

private:
    Vector3 gridToWorld_, origin_, direction_, inverse_;
};

// The first touch of a moving sphere with the front of a triangle.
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
        if (!(Dot(across, path_.direction) < 0.0f))
            return;
        const Vector3 normal = Normalized(across);
        const float t =
            (radius_ + Dot(normal, c0) - Dot(normal, path_.origin)) / Dot(normal, path_.direction);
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

bool CollisionMesh::CastRay(const RayQuery& query, const Vector3& origin, const Vector3& direction,
                            RayHit* hit, uint32_t mask) const
{
    Ray ray(*this, query, origin, direction, mask);
    VisitTriangles(
        *this, ray.Bounds(), mask, kMaxRayTriangles, [](const GridBox&) { return true; },
        [&](const PackedTriangle& triangle) { return ray.Test(triangle); });
    return ray.Answer(hit);
}

bool CollisionMesh::TraceRay(const RayQuery& query, const Vector3& origin, const Vector3& direction,
                             RayHit* hit, uint32_t mask) const
{
    Ray ray(*this, query, origin, direction, mask);
    const RayAgainstBoxes boxes(gridToWorld_, origin, direction);
    const GridBox bounds = ray.Bounds();
    const GridFilter filter(*this, bounds);
    WalkMesh(
        *this, bounds, mask, [&](const GridBox& box) { return boxes.Hits(box); },
        [&](const Node& leaf, const GridBox&)
        {
            PackedTriangle triangles[kMaxLeafTriangles];
            const int count = DecodeLeaf(leaf, triangles, kMaxLeafTriangles);
            for (int i = 0; i < count; ++i)
                if (filter.Passes(triangles[i]) && !ray.Test(triangles[i]))
                    return false;
            return true;
        });
    return ray.Answer(hit);
}

bool SweepSphereAgainstTriangles(std::span<const MeshTriangle> triangles, const Segment& path, float radius,
                                 float& t, SphereHit& hit, bool wantNormal)
{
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
        if (wantNormal)
            hit.contactNormal = LengthSq(away) <= 1e-6f ? hit.triangleNormal : Normalized(away);
        return true;
    }
    return false;
}
