#pragma once

#include "core/maths.h"

class RigidBody;

// A box in some frame, usually a body's.
struct Box
{
    Vector3 centre;
    Vector3 half;
};

// The axis-aligned bounds of a box placed by the pose.
Box BodyBoundsInFrame(const Matrix4& pose, const Box& box);

// Whether two boxes, each in its body's frame, overlap or touch.
bool BoxesOverlap(const RigidBody& bodyA, const Box& boxA, const Box& boxB, const RigidBody& bodyB);
