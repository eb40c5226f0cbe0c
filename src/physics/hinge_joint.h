#pragma once

#include "physics/joint.h"

class HingeJoint : public Joint
{
public:
    HingeJoint() : Joint(JointType::Hinge) {}

    void SetAnchor(const Vector3& worldPoint) { anchor.Set(*this, worldPoint); }
    void SetAxis(const Vector3& worldDirection);
    void SetReferenceRotation(); // the bodies' current pose becomes angle 0

    JointInfo1 GetInfo1() override;
    void GetInfo2(JointInfo2& info) override;

    JointAnchor anchor;
    Vector3 axis1; // in body 1's frame
    Vector3 axis2; // in body 2's frame, or in world space
    Quaternion reference;
    JointLimitMotor limit;
    float angle = 0.0f; // as of the last step
};
