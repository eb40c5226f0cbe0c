/*
 * Builds view frustums in two forms and tests bounds against them. FrustumPlanes come from a
 * matrix, and their mask lets a caller skip planes for the parts of an object. Frustum comes from
 * a camera and holds half-spaces. The signs differ: a point is inside where the dot product plus
 * the distance is not negative in the first form, but minus the distance in the second.
 */
#include "render/frustum.h"

#include <cmath>

namespace
{
// The plane a + factor * b, normalised.
FrustumPlanes::Plane MakePlane(const Vector4& a, float factor = 0.0f, const Vector4& b = {})
{
    // The x, y and z of the sum must not all be 0, as the scale divides by their length.
    const Vector3 sum{a.x + factor * b.x, a.y + factor * b.y, a.z + factor * b.z};
    const float scale = 1.0f / Length(sum);
    const Vector3 normal = sum * scale;
    // The distance is scaled with the normal, so that depths are true lengths and can be compared
    // with a radius.
    return {
        normal, (a.w + factor * b.w) * scale, {std::abs(normal.x), std::abs(normal.y), std::abs(normal.z)}};
}

// radiusOf: the object's extent along a plane's normal.
template <typename RadiusOf>
bool Sees(const FrustumPlanes& frustum, const Vector3& centre, uint32_t& mask, RadiusOf radiusOf)
{
    for (uint32_t i = 0; i < frustum.planes.size(); ++i)
    {
        // A cleared bit means that an enclosing object was completely inside this plane. Start
        // with kAll.
        if ((mask & 1u << i) == 0)
            continue;
        const FrustumPlanes::Plane& plane = frustum.planes[i];
        const float depth = Dot(plane.normal, centre) + plane.distance, radius = radiusOf(plane);
        // With radius 2, depth -3 is outside, 0 crosses the plane and keeps its bit, and 3 clears
        // it. After a false result the mask may be partly cleared and is of no use.
        if (depth < -radius)
            return false;
        if (depth > radius)
            mask &= ~(1u << i);
    }
    return true;
}
} // namespace

bool FrustumPlanes::SeesBox(const Vector3& centre, const Vector3& halfSize, uint32_t& mask) const
{
    // Half the box's extent along the normal: normal (0.6, -0.8, 0) and half size (1, 2, 3) give
    // 0.6 + 1.6 = 2.2.
    return Sees(*this, centre, mask, [&](const Plane& plane) { return Dot(plane.absoluteNormal, halfSize); });
}

bool FrustumPlanes::SeesSphere(const Vector3& centre, float radius, uint32_t& mask) const
{
    return Sees(*this, centre, mask, [&](const Plane&) { return radius; });
}

FrustumPlanes Frustum::FromMatrix(const Matrix4& m)
{
    // A point times these columns gives its clip-space x, y, z and w. Visible points have 0 <= z <= w and
    // -w <= x, y <= w.
    const auto column = [&](int c) { return Vector4{m[0][c], m[1][c], m[2][c], m[3][c]}; };
    const Vector4 x = column(0), y = column(1), z = column(2), w = column(3);
    // Each visibility condition becomes one plane: z >= 0 is near, w - z >= 0 far, w + x >= 0
    // left, and so on.
    return {{MakePlane(z), MakePlane(w, -1, z), MakePlane(w, 1, x), MakePlane(w, -1, x), MakePlane(w, -1, y),
             MakePlane(w, 1, y)}};
}

Frustum Frustum::FromCamera(const Matrix4& camera, const ProjectionRecord& p)
{
    const Vector3 eye = camera.Translation(), forward = camera.Row(2);
    // The four side planes pass through the eye, so their distance follows from the normal alone.
    const auto side = [&](const Vector3& normalInView)
    {
        const Vector3 normal = TransformDirection(Normalized(normalInView), camera);
        return HalfSpace{normal, Dot(normal, eye)};
    };
    Frustum frustum;
    // With the eye at z = 10 looking along +z, near 1 and far 100 give the distances 11 and -110.
    // A point at z = 50 is then 39 inside the near plane and 60 inside the far one.
    frustum.planes = {HalfSpace{forward, Dot(forward, eye) + p.nearPlane},
                      HalfSpace{-forward, -Dot(forward, eye) - p.farPlane},
                      side({p.nearPlane, 0, -p.left}),
                      side({-p.nearPlane, 0, p.right}),
                      side({0, -p.nearPlane, p.top}),
                      side({0, p.nearPlane, -p.bottom})};
    return frustum;
}

bool Frustum::ContainsBox(const Vector3& minimum, const Vector3& maximum) const
{
    for (const HalfSpace& plane : planes)
    {
        // The corner furthest inside.
        const Vector3& n = plane.normal;
        const Vector3 corner{n.x < 0 ? minimum.x : maximum.x, n.y < 0 ? minimum.y : maximum.y,
                             n.z < 0 ? minimum.z : maximum.z};
        // If even this corner is behind the plane, the whole box is.
        if (Dot(n, corner) - plane.distance < 0)
            return false;
    }
    return true;
}
