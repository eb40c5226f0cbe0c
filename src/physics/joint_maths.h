#pragma once

#include "core/maths.h"
#include "physics/joint.h"

class RigidBody;

// Maths shared by the joints.

// Without a body, this uses the frame of the static world.
Quaternion OrientationOf(const RigidBody* body);
Vector3 ToWorld(const Vector3& direction, const RigidBody* body);
Vector3 ToBody(const Vector3& worldDirection, const RigidBody* body);

// The rotation about the axis, from -pi to pi.
float HingeAngleFromQuaternion(const Quaternion& turn, const Vector3& axis);

// Two unit vectors that are perpendicular to a given one and to each other.
struct Plane
{
    Vector3 p, q;
};
Plane PlaneSpace(const Vector3& normal);

// Rows 0 to 2, which keep both anchors in the same place.
void SetBallRows(JointInfo2& info, const Joint& joint, const JointAnchor& anchor);
