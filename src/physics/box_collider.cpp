/*
 * Computes contact points between the boxes of two bodies. Both boxes are placed in world space,
 * then the axis of least overlap decides the kind of contact. If it belongs to a face, the facing
 * side of the other box is clipped to that face's outline and the points below the face are kept;
 * if it comes from two edges, there is a single point between them. When there are more points
 * than the caller has room for, the deepest stays and the others are chosen by their angle around
 * the middle.
 */
#include "physics/box_collider.h"

#include "core/trigonometry.h"
#include "physics/rigid_body.h"

#include <algorithm>
#include <limits>
#include <numbers>

namespace
{
// A box in world space.
struct PlacedBox
{
    PlacedBox(const Box& box, const RigidBody& body)
        : centre(TransformPoint(box.centre, body.pose)),
          half(box.half), axis{body.pose.Row(0), body.pose.Row(1), body.pose.Row(2)}
    {
    }

    // The corner or edge furthest in that direction.
    Vector3 Support(const Vector3& direction) const
    {
        // Starts at the centre and goes half a side along each axis, towards the direction. An
        // axis at right angles to it takes the negative side, so for an edge the result is one of
        // its ends and not its middle.
        Vector3 point = centre;
        for (int k = 0; k < 3; ++k)
            point += axis[k] * (Dot(direction, axis[k]) > 0.0f ? half[k] : -half[k]);
        return point;
    }

    Vector3 centre;
    Vector3 half;
    Vector3 axis[3];
};

enum class Feature
{
    FaceOfA,
    FaceOfB,
    Edges,
};

// The direction of least overlap between two boxes.
struct Separation
{
    // Starts at minus infinity so that the first axis tested replaces it.
    float distance = -std::numeric_limits<float>::infinity(); // never above 0
    Vector3 normal;                                           // from A to B
    Feature feature = Feature::FaceOfA;
    int i = 0, j = 0; // the face's axis, or the edges' axes in A and in B
};

// False if an axis separates the boxes.
bool FindSeparation(const PlacedBox& a, const PlacedBox& b, Separation& best)
{
    const Vector3 d = b.centre - a.centre;
    float r[3][3], q[3][3];
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j)
        {
            r[i][j] = Dot(a.axis[i], b.axis[j]);
            // Nearly parallel edges define no direction. Without the tolerance, rounding noise would separate
            // stacked crates now and then.
            q[i][j] = std::fabs(r[i][j]) + 1e-6f;
        }

    // Keeps the greatest distance, which is the smallest overlap: of -0.3 and -0.1 the second
    // wins. On a tie the earlier axis stays. A NaN distance fails the final comparison, so boxes
    // with invalid positions count as separated.
    const auto tryFace = [&](float along, float reach, const Vector3& axis, Feature feature, int i)
    {
        const float distance = std::fabs(along) - reach;
        if (distance > best.distance)
            best = {distance, along < 0.0f ? -axis : axis, feature, i, 0};
        return distance <= 0.0f;
    };
    // Kept for the edge tests, which build their distances from two of these values.
    float da[3];
    for (int i = 0; i < 3; ++i)
    {
        da[i] = Dot(d, a.axis[i]);
        const float reach = a.half[i] + b.half.x * q[i][0] + b.half.y * q[i][1] + b.half.z * q[i][2];
        if (!tryFace(da[i], reach, a.axis[i], Feature::FaceOfA, i))
            return false;
    }
    for (int j = 0; j < 3; ++j)
    {
        const float reach = a.half.x * q[0][j] + a.half.y * q[1][j] + a.half.z * q[2][j] + b.half[j];
        if (!tryFace(Dot(d, b.axis[j]), reach, b.axis[j], Feature::FaceOfB, j))
            return false;
    }

    // Faces give steadier contacts, so edges have to be slightly better to be chosen.
    float threshold = 0.99f * best.distance;
    for (int i = 0; i < 3; ++i)
    {
        const int i1 = (i + 1) % 3, i2 = (i + 2) % 3;
        for (int j = 0; j < 3; ++j)
        {
            const int j1 = (j + 1) % 3, j2 = (j + 2) % 3;
            // The distance between the centres along the cross product of A's axis i and B's axis
            // j, written with the table so that no cross product has to be computed.
            const float along = da[i2] * r[i1][j] - da[i1] * r[i2][j];
            const float distance = std::fabs(along) - (a.half[i1] * q[i2][j] + a.half[i2] * q[i1][j] +
                                                       b.half[j1] * q[i][j2] + b.half[j2] * q[i][j1]);
            // The sign does not depend on the length of the axis, so a gap can be reported before
            // normalising.
            if (distance > 0.0f)
                return false;
            // The sine of the angle between the edges. Distances can only be compared with those
            // of the faces after dividing by it.
            const float length = std::sqrt(r[i1][j] * r[i1][j] + r[i2][j] * r[i2][j]);
            // The length is tested first, so parallel edges never reach the division. With a best
            // face at -0.1 the threshold starts at -0.099: an edge at -0.095 replaces the face,
            // one at -0.0995 does not. After that, each edge has to beat the last one chosen.
            if (length <= 1e-19f || distance / length <= threshold)
                continue;
            threshold = distance / length;
            const Vector3 normal = (a.axis[i2] * r[i1][j] - a.axis[i1] * r[i2][j]) * (1.0f / length);
            best = {threshold, along < 0.0f ? -normal : normal, Feature::Edges, i, j};
        }
    }
    return true;
}

// The midpoint between the two edges where they are closest.
Vector3 CrossingOfEdges(const PlacedBox& a, const PlacedBox& b, const Separation& separation)
{
    // The normal is at right angles to both edges, so either end of an edge will do as a start:
    // the steps below slide the points along their edges.
    Vector3 pointA = a.Support(separation.normal), pointB = b.Support(-separation.normal);
    const Vector3 &axisA = a.axis[separation.i], &axisB = b.axis[separation.j];
    // The denominator is the squared sine of the angle between the edges. If they are nearly
    // parallel the closest place is undefined, and the two corners are used as they are. At right
    // angles it is 1, and each point moves by its plain projection.
    const float u = Dot(axisA, axisB), denominator = 1.0f - u * u;
    if (denominator > 0.0001f)
    {
        const float alongA = Dot(axisA, pointB - pointA), alongB = -Dot(axisB, pointB - pointA);
        pointA += axisA * ((alongA + u * alongB) / denominator);
        pointB += axisB * ((u * alongA + alongB) / denominator);
    }
    return (pointA + pointB) * 0.5f;
}

// A polygon of up to 8 corners while it is being clipped.
struct Polygon
{
    // Four corners are enough for the quad, and each of the four cuts of a convex shape adds at
    // most one more, so 8 is the limit.
    Vector2 corner[kMaxBoxContacts];
    int count = 0;

    // False once the polygon is full.
    bool Add(const Vector2& point)
    {
        // Stores first and reports afterwards, so nothing may be added after a false result.
        corner[count++] = point;
        return count < kMaxBoxContacts;
    }
};

// Keeps what is below the line; points on the line are outside. False if the result is full, and therefore
// final.
bool Chop(const Polygon& polygon, Polygon& out, float Vector2::*along, float Vector2::*across, float sign,
          float line)
{
    // Goes round the edges from each corner to the next. A corner inside is copied, and an edge
    // with its ends on different sides also adds the point where it meets the line, so the order
    // round the outline is kept.
    out.count = 0;
    const auto isInside = [&](const Vector2& p) { return sign * (p.*along) < line; };
    for (int i = 0; i < polygon.count; ++i)
    {
        const Vector2& previous = polygon.corner[i == 0 ? polygon.count - 1 : i - 1];
        const Vector2& current = polygon.corner[i];
        if (isInside(previous) && !out.Add(previous))
            return false;
        if (isInside(previous) == isInside(current))
            continue;
        // The two ends are on different sides of the line, so the divisor is not zero. For the
        // line x = 1, an edge from (0, 0) to (2, 4) is cut at (1, 2).
        Vector2 crossing;
        crossing.*along = sign * line;
        crossing.*across = previous.*across + (sign * line - previous.*along) /
                                                  (current.*along - previous.*along) *
                                                  (current.*across - previous.*across);
        if (!out.Add(crossing))
            return false;
    }
    return true;
}

// Clips a quad to the rectangle from (-half0, -half1) to (half0, half1).
Polygon ClipQuadToRect(float half0, float half1, const Polygon& quad)
{
    // The two buffers take turns as source and result, because a polygon cannot be clipped in
    // place.
    Polygon buffers[2] = {quad, {}};
    int current = 0;
    for (int side = 0; side < 4; ++side)
    {
        // The order is upper x, lower x, upper y, lower y. The sign mirrors the lower sides, so
        // the same test serves both.
        const bool isX = side < 2;
        const bool goesOn =
            Chop(buffers[current], buffers[1 - current], isX ? &Vector2::x : &Vector2::y,
                 isX ? &Vector2::y : &Vector2::x, side % 2 == 0 ? 1.0f : -1.0f, isX ? half0 : half1);
        // Has to switch before the loop can end, or a polygon that has just become full would be
        // lost.
        current = 1 - current;
        if (!goesOn)
            break;
    }
    return buffers[current];
}

// Clips the other box's face that points at the reference face to its outline. Whatever is below the
// reference face touches.
int CollideFace(const PlacedBox& reference, const PlacedBox& incident, int axis, const Vector3& outward,
                const Vector3& normal, std::span<ContactPoint> out)
{
    float facing[3];
    for (int k = 0; k < 3; ++k)
        facing[k] = Dot(outward, incident.axis[k]);
    const float size[3] = {std::fabs(facing[0]), std::fabs(facing[1]), std::fabs(facing[2])};
    // The face most nearly parallel to the reference face is the one whose axis has the largest
    // absolute share of the outward direction.
    const int face = size[1] > size[0] ? (size[1] > size[2] ? 1 : 2) : (size[0] > size[2] ? 0 : 2);
    // The two remaining axes in rising order: 1 and 2 for face 0, 0 and 2 for face 1, 0 and 1 for
    // face 2.
    const int s = face == 0 ? 1 : 0, t = face == 2 ? 1 : 2; // axes of the incident face
    const int u = axis == 0 ? 1 : 0, v = axis == 2 ? 1 : 2; // axes of the reference face

    // Relative to the reference box's centre, as are all points until they are stored. If the axis
    // points against the outward direction, its positive side is the one facing the reference box,
    // otherwise the negative side.
    const Vector3 faceCentre =
        incident.centre - reference.centre +
        incident.axis[face] * (facing[face] < 0.0f ? incident.half[face] : -incident.half[face]);
    const Vector2 c{Dot(faceCentre, reference.axis[u]), Dot(faceCentre, reference.axis[v])};
    // The four values describe the incident face's axes as seen in the plane of the reference
    // face. They place the quad's corners here, and their inverse leads back to the face
    // afterwards.
    const float m11 = Dot(reference.axis[u], incident.axis[s]),
                m12 = Dot(reference.axis[u], incident.axis[t]);
    const float m21 = Dot(reference.axis[v], incident.axis[s]),
                m22 = Dot(reference.axis[v], incident.axis[t]);
    const Vector2 side1{m11 * incident.half[s], m21 * incident.half[s]};
    const Vector2 side2{m12 * incident.half[t], m22 * incident.half[t]};
    // Neighbouring corners differ in one sign only, so they go round the outline. Clipping treats
    // successive corners as edges and would fail on a crossed order.
    Polygon quad;
    for (const auto& [a, b] : {std::pair{-1, -1}, {-1, 1}, {1, 1}, {1, -1}})
        quad.Add({c.x + a * side1.x + b * side2.x, c.y + a * side1.y + b * side2.y});
    const Polygon clipped = ClipQuadToRect(reference.half[u], reference.half[v], quad);

    // Projects the points back from the outline's plane onto the face.
    const float scale = 1.0f / (m11 * m22 - m12 * m21);
    Vector2 kept[kMaxBoxContacts];
    ContactPoint contacts[kMaxBoxContacts];
    int count = 0, deepest = 0;
    for (int i = 0; i < clipped.count; ++i)
    {
        // The inverse of the 2 by 2 matrix tells how far the clipped point lies along the two axes
        // of the incident face, which gives back its height above or below the reference face.
        const Vector2 p{clipped.corner[i].x - c.x, clipped.corner[i].y - c.y};
        const Vector3 point = faceCentre + incident.axis[s] * ((m22 * p.x - m12 * p.y) * scale) +
                              incident.axis[t] * ((m11 * p.y - m21 * p.x) * scale);
        // With a half size of 1.0, a point 0.9 out from the centre is 0.1 deep. The negated test
        // also drops points whose depth is NaN.
        const float depth = reference.half[axis] - Dot(outward, point);
        if (!(depth >= 0.0f))
            continue;
        // Stored under the same index as the contact, so that an index chosen from the flat points
        // also picks the right contact.
        kept[count] = clipped.corner[i];
        contacts[count].position = point + reference.centre;
        // The normal passed in points from A to B whichever box is the reference, so contacts
        // always get one from B to A.
        contacts[count].normal = -normal;
        contacts[count].depth = depth;
        // The first contact is compared with itself, which leaves the index at 0.
        if (depth > contacts[deepest].depth)
            deepest = count;
        ++count;
    }

    if (count <= static_cast<int>(out.size()))
    {
        std::copy_n(contacts, count, out.begin());
        return count;
    }
    // The deepest point is passed as the one that must stay. The output needs room for at least
    // one contact.
    int chosen[kMaxBoxContacts];
    CullContactPoints({kept, static_cast<size_t>(count)}, deepest, {chosen, out.size()});
    for (size_t i = 0; i < out.size(); ++i)
        out[i] = contacts[chosen[i]];
    return static_cast<int>(out.size());
}

Vector2 Middle(std::span<const Vector2> points)
{
    Vector2 weighted, sum;
    float area = 0.0f;
    for (size_t i = 0; i < points.size(); ++i)
    {
        const Vector2 &a = points[i], &b = points[(i + 1) % points.size()];
        // Twice the signed area of the triangle with the origin. The sign cancels in the division,
        // so either direction round the outline works. The unit square gives an area sum of 2 and
        // weighted sums of 3, hence 3 / 6 = 0.5 for both coordinates.
        const float q = a.x * b.y - b.x * a.y;
        area += q;
        weighted = {weighted.x + q * (a.x + b.x), weighted.y + q * (a.y + b.y)};
        sum = {sum.x + a.x, sum.y + a.y};
    }
    // The centroid. A sliver has no area, and uses the mean of its points.
    const float scale = 1.0f / (3.0f * area), count = static_cast<float>(points.size());
    const Vector2 middle{weighted.x * scale, weighted.y * scale};
    // Checking the result instead of the area catches a division by zero, and overflow as well.
    return std::isfinite(middle.x) && std::isfinite(middle.y) ? middle
                                                              : Vector2{sum.x / count, sum.y / count};
}
} // namespace

// Expects at most kMaxBoxContacts points. If there are fewer points than places, the remaining
// places repeat `first`.
void CullContactPoints(std::span<const Vector2> points, int first, std::span<int> out)
{
    out[0] = first;
    if (out.size() == 1)
        return;
    constexpr float pi = std::numbers::pi_v<float>;
    const Vector2 middle = Middle(points);
    const int count = static_cast<int>(points.size());
    float angle[kMaxBoxContacts];
    bool isFree[kMaxBoxContacts];
    for (int i = 0; i < count; ++i)
    {
        angle[i] = ArcTan(points[i].y - middle.y, points[i].x - middle.x);
        isFree[i] = i != first;
    }

    for (size_t j = 1; j < out.size(); ++j)
    {
        // The targets divide the circle evenly, starting at the first point. With four places and
        // a start at 150 degrees they are -120, -30 and 60. A single subtraction is enough to
        // bring them back into range.
        float target = j * (2.0f * pi / out.size()) + angle[first];
        if (target > pi)
            target -= 2.0f * pi;
        float nearest = std::numeric_limits<float>::infinity();
        out[j] = first; // remains if the points are NaN
        for (int i = 0; i < count; ++i)
        {
            if (!isFree[i])
                continue;
            // Takes the shorter way round: 170 and -170 degrees are 20 apart, not 340.
            float distance = std::fabs(angle[i] - target);
            if (distance > pi)
                distance = 2.0f * pi - distance;
            if (distance <= nearest)
            {
                nearest = distance;
                out[j] = i;
            }
        }
        // Without this, one point close to two targets could be chosen twice.
        isFree[out[j]] = false;
    }
}

int CollideBoxes(const Box& boxA, const Box& boxB, const RigidBody& bodyA, const RigidBody& bodyB,
                 std::span<ContactPoint> out)
{
    const PlacedBox a(boxA, bodyA), b(boxB, bodyB);
    Separation separation;
    if (!FindSeparation(a, b, separation))
        return 0;
    // The reference face needs a direction out of its own box. For a face of B that is the
    // reversed normal, while the contact normal is passed unchanged.
    switch (separation.feature)
    {
    case Feature::FaceOfA:
        return CollideFace(a, b, separation.i, separation.normal, separation.normal, out);
    case Feature::FaceOfB:
        return CollideFace(b, a, separation.i, -separation.normal, separation.normal, out);
    case Feature::Edges:
        // Edges give one contact without a look at the size of the output, so it must not be
        // empty.
        out[0].position = CrossingOfEdges(a, b, separation);
        out[0].normal = -separation.normal;
        out[0].depth = -separation.distance;
        return 1;
    }
    return 0;
}

int CollideBodyBoxes(const RigidBody& bodyA, const RigidBody& bodyB,
                     std::span<ContactPoint, kMaxBoxContacts> out, int budget)
{
    const BodyShape &a = *bodyA.shape, &b = *bodyB.shape;
    const bool splitA = bodyA.Has(BodyFlags::TwoBoxes), splitB = bodyB.Has(BodyFlags::TwoBoxes);
    // If both bodies have the flag or neither has it, one test of the whole boxes is enough and
    // may use the full budget.
    if (splitA == splitB)
        return CollideBoxes(a.box, b.box, bodyA, bodyB, out.first(budget));

    // Two tests share the 8 places. If the first finds 3 contacts, the second writes from index 3
    // and ends at 6 at the latest.
    budget = std::min(budget, kMaxBoxContacts / 2);
    int count = 0;
    for (int i = 0; i < 2; ++i)
        count += CollideBoxes(splitA ? a.subBoxes[i] : a.box, splitB ? b.subBoxes[i] : b.box, bodyA, bodyB,
                              out.subspan(count, budget));
    return count;
}
