#include "physics/limited_ball_joint.h"

#include "core/trigonometry.h"
#include "physics/joint_maths.h"

void LimitedBallJoint::SetAxis1(const Vector3& worldDirection)
{
    axis1 = ToBody(worldDirection, body1);
}

void LimitedBallJoint::SetAxis2(const Vector3& worldDirection)
{
    axis3 = ToBody(worldDirection, body2);
}

void LimitedBallJoint::FinishAxes()
{
    reference1 = ToBody(ToWorld(axis3, body2), body1);
    reference2 = ToBody(ToWorld(axis1, body1), body2);
}

JointInfo1 LimitedBallJoint::GetInfo1()
{
    const Vector3 a = worldAxis1_ = ToWorld(axis1, body1);
    const Vector3 c = worldAxis3_ = ToWorld(axis3, body2);
    Vector3 b = Cross(c, a);
    if (LengthSq(b) <= 1e-6f)
        b = std::fabs(a.z) > 0.70710677f ? Vector3{0.0f, -a.z, a.y} : Vector3{-a.y, a.x, 0.0f};
    b = worldAxis2_ = Normalized(b);

    const Vector3 r1 = ToWorld(reference1, body1), r2 = ToWorld(reference2, body2);
    const float angles[3] = {-ArcTan(Dot(Cross(a, r1), c), Dot(r1, c)),
                             -ArcTan(Dot(c, a), Dot(Cross(a, b), c)),
                             -ArcTan(Dot(r2, b), Dot(r2, Cross(b, c)))};
    int rows = 3;
    for (int i = 0; i < 3; ++i)
    {
        const bool atStop = limits[i].TestLimit(angles[i]);
        rows += atStop || limits[i].maxForce > 0.0f;
    }
    return {rows, 3};
}

void LimitedBallJoint::GetInfo2(JointInfo2& info)
{
    info.erp = 0.35f;
    SetBallRows(info, *this, anchor);

    const Vector3 axes[3] = {Cross(worldAxis2_, worldAxis3_), worldAxis2_, Cross(worldAxis1_, worldAxis2_)};
    int row = 3;
    for (int i = 0; i < 3; ++i)
        row += limits[i].AddRow(axes[i], info, row, *this);
}
