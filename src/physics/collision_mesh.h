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

    // Two ways to the same answer: CastRay for short rays, TraceRay for those that
    // cross much of the track. `hit` may be null.
    bool CastRay(const RayQuery& query, const Vector3& origin, const Vector3& direction, RayHit* hit,
                 uint32_t mask) const;
    bool TraceRay(const RayQuery& query, const Vector3& origin, const Vector3& direction, RayHit* hit,
                  uint32_t mask) const;
};
