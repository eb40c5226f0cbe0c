/*
 * Keeps two bodies, or a body and the world, turning about one shared axis. GetInfo1 measures the
 * angle and updates the limit state that GetInfo2 then uses, so it must run first in a step.
 */
#include "physics/hinge_joint.h"

#include "physics/joint_maths.h"

void HingeJoint::SetAxis(const Vector3& worldDirection)
{
    const Vector3 direction = Normalized(worldDirection);
    axis1 = ToBody(direction, body1);
    axis2 = ToBody(direction, body2);
}

void HingeJoint::SetReferenceRotation()
{
    // The joint must be attached before this call, or the reference stays as it was.
    if (body1)
        reference = Conjugate(OrientationOf(body1)) * OrientationOf(body2);
}

JointInfo1 HingeJoint::GetInfo1()
{
    const Quaternion relative = Conjugate(OrientationOf(body1)) * OrientationOf(body2);
    angle = HingeAngleFromQuaternion(relative * Conjugate(reference), axis1);
    // The test also updates the state used by the row, so it must run with a motor, too.
    const bool atStop = limit.TestLimit(angle);
    return {atStop || limit.maxForce > 0.0f ? 6 : 5, 5};
}

void HingeJoint::GetInfo2(JointInfo2& info)
{
    info.erp = 0.35f;
    SetBallRows(info, *this, anchor);

    info.erp = 0.2f;
    const Vector3 worldAxis1 = ToWorld(axis1, body1);
    const Vector3 error = Cross(worldAxis1, ToWorld(axis2, body2));
    const Plane across = PlaneSpace(worldAxis1);
    for (int row = 3; row < 5; ++row)
    {
        const Vector3& axis = row == 3 ? across.p : across.q;
        info.j1[row].angular = axis;
        if (body2)
            info.j2[row].angular = -axis;
        // The error's length is the sine of the tilt: at 60 steps per second, a tilt of 0.1 rad
        // asks for about 60 * 0.2 * 0.1 = 1.2 rad/s.
        info.c[row] = info.stepRate * info.erp * Dot(error, axis);
    }
    limit.AddRow(worldAxis1, info, 5, *this);
}
