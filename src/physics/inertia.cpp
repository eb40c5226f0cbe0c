#include "physics/inertia.h"

#include "physics/rigid_body.h"

namespace
{
// Rotates the diagonal matrix of the principal moments from the body's axes to the world's.
Inertia Turned(const Vector3& moments, const Matrix4& pose)
{
    const Vector3 x = pose.Row(0), y = pose.Row(1), z = pose.Row(2);
    const Vector3 mx = x * moments.x, my = y * moments.y, mz = z * moments.z;
    return {{mx.x * x + my.x * y + mz.x * z, mx.y * x + my.y * y + mz.y * z, mx.z * x + my.z * y + mz.z * z}};
}
} // namespace

Inertia WorldInertia(const RigidBody& body)
{
    return Turned(body.shape->unitInertia * body.mass, body.pose);
}

Inertia InverseWorldInertia(const RigidBody& body)
{
    return Turned(body.shape->unitInverseInertia * body.inverseMass, body.pose);
}

Vector3 GyroscopicTorque(const RigidBody& body)
{
    return Cross(body.angularVelocity, WorldInertia(body) * body.angularVelocity);
}
