#include "physics/universal_joint.h"

#include "physics/joint_maths.h"

#include <numbers>

namespace
{
// The rotation whose rows are u, the part of v perpendicular to it, and their cross product.
Quaternion FrameOf(const Vector3& u, const Vector3& v)
{
    Matrix4 frame;
    frame.SetRow(0, u);
    frame.SetRow(1, Normalized(v - u * Dot(u, v)));
    frame.SetRow(2, Cross(frame.Row(0), frame.Row(1)));
    Quaternion q;
    QuaternionFromMatrix(frame, q);
    return q;
}

// Stops beyond half a turn have no effect.
bool IsUsed(const JointLimitMotor& limit)
{
    constexpr float pi = std::numbers::pi_v<float>;
    return (limit.loStop >= -pi || limit.hiStop <= pi) && limit.hiStop > limit.loStop;
}
} // namespace

void UniversalJoint::SetAxis1(const Vector3& worldDirection)
{
    if (body1)
        axis1 = ToBody(Normalized(worldDirection), body1);
}

void UniversalJoint::SetAxis2(const Vector3& worldDirection)
{
    if (body1)
        axis2 = ToBody(Normalized(worldDirection), body2);
}

void UniversalJoint::SetReferenceAngles()
{
    if (!body1)
        return;
    const Axes axes = GetAxes();
    reference1 = Conjugate(OrientationOf(body1)) * FrameOf(axes.first, axes.second);
    reference2 = Conjugate(OrientationOf(body2)) * FrameOf(axes.second, axes.first);
}

UniversalJoint::Axes UniversalJoint::GetAxes() const
{
    return {ToWorld(axis1, body1), ToWorld(axis2, body2)};
}

UniversalJoint::Angles UniversalJoint::GetAngles() const
{
    if (!body1)
        return {};
    const Axes axes = GetAxes();
    const Quaternion turn1 = Conjugate(OrientationOf(body1)) * FrameOf(axes.first, axes.second);
    const Quaternion turn2 = Conjugate(OrientationOf(body2)) * FrameOf(axes.second, axes.first);
    return {HingeAngleFromQuaternion(turn1 * Conjugate(reference1), axis1),
            -HingeAngleFromQuaternion(turn2 * Conjugate(reference2), axis2)};
}

JointInfo1 UniversalJoint::GetInfo1()
{
    bool active1 = limit1.maxForce > 0.0f;
    bool active2 = limit2.maxForce > 0.0f;
    const bool used1 = IsUsed(limit1), used2 = IsUsed(limit2);
    if (used1 || used2)
    {
        const Angles angles = GetAngles();
        if (used1 && limit1.TestLimit(angles.first))
            active1 = true;
        if (used2 && limit2.TestLimit(angles.second))
            active2 = true;
    }
    return {4 + active1 + active2, 4};
}

void UniversalJoint::GetInfo2(JointInfo2& info)
{
    info.erp = 0.35f;
    SetBallRows(info, *this, anchor);

    // Keeps the axes perpendicular.
    info.erp = 0.2f;
    const Axes axes = GetAxes();
    const float slant = Dot(axes.first, axes.second);
    const Vector3 across = Normalized(Cross(axes.first, axes.second - axes.first * slant));
    info.j1[3].angular = across;
    if (body2)
        info.j2[3].angular = -across;
    info.c[3] = -slant * info.stepRate * info.erp;

    const bool added = limit1.AddRow(axes.first, info, 4, *this);
    limit2.AddRow(axes.second, info, added ? 5 : 4, *this);
}
