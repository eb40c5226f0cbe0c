#pragma once

#include "physics/joint.h"

// A shoulder: rotates about three Euler axes, the first fixed in body 1 and the last in body 2. Always joins
// two bodies.
class LimitedBallJoint : public Joint
{
public:
    LimitedBallJoint() : Joint(JointType::LimitedBall) {}

    void SetAnchor(const Vector3& worldPoint) { anchor.Set(*this, worldPoint); }
    void SetAxis1(const Vector3& worldDirection);
    void SetAxis2(const Vector3& worldDirection);
    void FinishAxes(); // call after setting both axes: the bodies' current pose becomes the angles 0

    JointInfo1 GetInfo1() override;
    void GetInfo2(JointInfo2& info) override;

    JointLimitMotor limits[3];
    JointAnchor anchor;
    Vector3 axis1;      // in body 1's frame
    Vector3 axis3;      // in body 2's
    Vector3 reference1; // axis3 at rest, in body 1's frame
    Vector3 reference2; // axis1 at rest, in body 2's frame

private:
    Vector3 worldAxis1_, worldAxis2_, worldAxis3_; // in this step
};
