#pragma once

#include "core/maths.h"
#include "physics/joint.h"

class RigidBody;

// What the joints share.

// The frame of the static world stands in for a missing body.
Quaternion OrientationOf(const RigidBody* body);
Vector3 ToWorld(const Vector3& direction, const RigidBody* body);
Vector3 ToBody(const Vector3& worldDirection, const RigidBody* body);

// The turn about the axis, -pi to pi.
float HingeAngleFromQuaternion(const Quaternion& turn, const Vector3& axis);

// Two unit vectors perpendicular to the unit vector and to each other.
struct Plane
{
    Vector3 p, q;
};
Plane PlaneSpace(const Vector3& normal);

// Rows 0 to 2: both anchors stay in one place.
void SetBallRows(JointInfo2& info, const Joint& joint, const JointAnchor& anchor);
