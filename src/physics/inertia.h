#pragma once

#include "core/maths.h"

class RigidBody;

// A body's moments of inertia along the world's axes, or their inverse. Symmetric.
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

// What must be taken from a body's torque so that it keeps its angular momentum.
Vector3 GyroscopicTorque(const RigidBody& body);
