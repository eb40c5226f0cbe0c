#pragma once

#include "physics/rigid_body.h"

// A recording keeps rotations; who places a body tells its world afterwards.
inline void PlaceBody(RigidBody& body, const Vector3& position, const Quaternion& rotation)
{
    body.orientation = rotation;
    MatrixFromQuaternion(body.pose, rotation);
    body.pose.SetTranslation(position);
    body.flags |= BodyFlags::PoseChanged;
}
