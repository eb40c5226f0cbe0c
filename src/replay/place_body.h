#pragma once

#include "physics/rigid_body.h"

// Sets both orientation and pose, as recordings store quaternions. The caller must then update the world.
inline void PlaceBody(RigidBody& body, const Vector3& position, const Quaternion& rotation)
{
    body.orientation = rotation;
    MatrixFromQuaternion(body.pose, rotation);
    body.pose.SetTranslation(position);
    body.flags |= BodyFlags::PoseChanged;
}
