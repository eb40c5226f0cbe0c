#pragma once

#include "core/maths.h"
#include "render/polygon.h"
#include "render/projection.h"

#include <array>
#include <cstdint>

// The planes of a view frustum in world space, with their normals pointing inwards: near, far, left, right,
// top, bottom. A point is inside where Dot(normal, point) + distance >= 0.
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

    // Whether an object may be visible. Clears the bits of planes that it is completely inside of, so that
    // its parts need no test against them.
    bool SeesBox(const Vector3& centre, const Vector3& halfSize, uint32_t& mask) const;
    bool SeesSphere(const Vector3& centre, float radius, uint32_t& mask) const;
};

class Frustum
{
public:
    // From the product view * projection.
    static FrustumPlanes FromMatrix(const Matrix4& viewProjection);
    static Frustum FromCamera(const Matrix4& camera, const ProjectionRecord& projection);

    // Also true for a box that is only partly inside.
    bool ContainsBox(const Vector3& minimum, const Vector3& maximum) const;

    std::array<HalfSpace, 6> planes;
};
