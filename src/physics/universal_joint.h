#pragma once

#include "physics/joint.h"

// Rotates about two axes that stay perpendicular, one fixed in each body.
class UniversalJoint : public Joint
{
public:
    UniversalJoint() : Joint(JointType::Universal) {}

    void SetAnchor(const Vector3& worldPoint) { anchor.Set(*this, worldPoint); }
    void SetAxis1(const Vector3& worldDirection);
    void SetAxis2(const Vector3& worldDirection);
    void SetReferenceAngles(); // call after setting both axes: the bodies' current pose becomes the angles 0

    struct Axes
    {
        Vector3 first, second;
    };
    struct Angles
    {
        float first = 0.0f, second = 0.0f;
    };
    Axes GetAxes() const; // in world space
    Angles GetAngles() const;

    JointInfo1 GetInfo1() override;
    void GetInfo2(JointInfo2& info) override;

    JointAnchor anchor;
    Vector3 axis1; // in body 1's frame
    Vector3 axis2; // in body 2's frame, or in world space
    Quaternion reference1;
    Quaternion reference2;
    JointLimitMotor limit1;
    JointLimitMotor limit2;
};
