#pragma once

#include "core/maths.h"
#include "render/polygon.h"
#include "render/projection.h"

#include <array>
#include <cstdint>

// The planes of a view in the world's space, their normals inwards: near, far, left,
// right, top, bottom. A point is inside where Dot(normal, point) + distance is not negative.
struct FrustumPlanes
{
    struct Plane
    {
        Vector3 normal;
        float distance;
        Vector3 absoluteNormal;
    };
    std::array<Plane, 6> planes;

    static constexpr uint32_t kAll = 63;

    // Whether a thing may be seen. Of the planes in the mask, those that it lies wholly inside
    // of are taken out, so that its parts need not be tested against them.
    bool SeesBox(const Vector3& centre, const Vector3& halfSize, uint32_t& mask) const;
    bool SeesSphere(const Vector3& centre, float radius, uint32_t& mask) const;
};

class Frustum
{
public:
    // From view x projection.
    static FrustumPlanes FromMatrix(const Matrix4& viewProjection);
    static Frustum FromCamera(const Matrix4& camera, const ProjectionRecord& projection);

    // Also true for a box that is partly inside.
    bool ContainsBox(const Vector3& minimum, const Vector3& maximum) const;

    std::array<HalfSpace, 6> planes;
};
