/*
 * Shared geometry for joints: moving directions between body and world frames, measuring a hinge's
 * angle and filling the rows that hold two anchor points together. A null body means the static
 * world, whose directions pass through unchanged.
 */
#include "physics/joint_maths.h"

#include "core/trigonometry.h"
#include "physics/rigid_body.h"

#include <numbers>

Quaternion OrientationOf(const RigidBody* body)
{
    return body ? body->orientation : Quaternion{};
}

Vector3 ToWorld(const Vector3& direction, const RigidBody* body)
{
    return body ? TransformDirection(direction, body->pose) : direction;
}

Vector3 ToBody(const Vector3& worldDirection, const RigidBody* body)
{
    return body ? TransformDirectionInverse(worldDirection, body->pose) : worldDirection;
}

float HingeAngleFromQuaternion(const Quaternion& turn, const Vector3& axis)
{
    constexpr float pi = std::numbers::pi_v<float>;
    const Vector3 v{turn.x, turn.y, turn.z};
    // Flipping w when the turn opposes the axis gives q and -q the same angle. A quarter turn
    // against the axis becomes 270 degrees, wraps to -90 and is returned as 90.
    float angle = 2.0f * ArcTan(Length(v), Dot(v, axis) < 0.0f ? -turn.w : turn.w);
    if (angle > pi)
        angle -= 2.0f * pi;
    // The turn is that of body 2 seen from body 1. Negated, the angle grows as body 1 turns about
    // the axis, matching the signs in AddRow.
    return -angle;
}

// Returns two unit vectors perpendicular to n and to each other, with q = n x p. This needs a unit
// n.
Plane PlaneSpace(const Vector3& n)
{
    // Using the larger component keeps the length well above zero.
    if (std::fabs(n.z) > 0.70710677f)
    {
        const float a = n.y * n.y + n.z * n.z, k = 1.0f / std::sqrt(a);
        const Vector3 p{0.0f, -n.z * k, n.y * k};
        return {p, {a * k, -n.x * p.z, n.x * p.y}};
    }
    const float a = n.x * n.x + n.y * n.y, k = 1.0f / std::sqrt(a);
    const Vector3 p{-n.y * k, n.x * k, 0.0f};
    return {p, {-n.z * p.y, n.z * p.x, a * k}};
}

void SetBallRows(JointInfo2& info, const Joint& joint, const JointAnchor& anchor)
{
    const Vector3 arm1 = ToWorld(anchor.anchor1, joint.body1);
    const Vector3 point1 = joint.body1->Position() + arm1;
    const Vector3 arm2 = ToWorld(anchor.anchor2, joint.body2);
    // Without a second body, anchor2 is already a world point.
    const Vector3 point2 = joint.body2 ? joint.body2->Position() + arm2 : arm2;

    const Vector3 axes[3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    for (int i = 0; i < 3; ++i)
    {
        info.j1[i] = {axes[i], Cross(arm1, axes[i])};
        if (joint.body2)
            info.j2[i] = {-axes[i], -Cross(arm2, axes[i])};
        info.c[i] = info.stepRate * info.erp * (point2[i] - point1[i]);
    }
}
