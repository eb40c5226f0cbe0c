#pragma once

#include "core/maths.h"

class RigidBody;

// A body's inertia tensor along the world's axes, or its inverse. Symmetric.
struct Inertia
{
    Vector3 row[3];
};

inline Vector3 operator*(const Inertia& inertia, const Vector3& v)
{
    return v.x * inertia.row[0] + v.y * inertia.row[1] + v.z * inertia.row[2];
}

Inertia WorldInertia(const RigidBody& body);
Inertia InverseWorldInertia(const RigidBody& body);

// Subtract this from a body's torque to conserve its angular momentum.
Vector3 GyroscopicTorque(const RigidBody& body);
