#pragma once

#include "physics/collision_mesh.h"
#include "physics/contact_joint.h"

#include <span>

class RigidBody;

// The most contacts between a body and the track, before they are reduced to those that hold it.
constexpr int kMaxMeshContacts = 32;

// Finds where the body's box moves into triangles of the track: at most 5 contacts, or with a smaller budget
// only the deepest, unless there are no more than 3. The accurate depth is the shortest way out of the
// triangle; the other one is the distance to the box's nearest face. Returns the number of contacts.
int CollideBodyWithMesh(const CollisionMesh& mesh, const RigidBody& body,
                        std::span<ContactPoint, kMaxMeshContacts> out, const PhysicsSurface* surfaces,
                        int budget, bool accurateDepth);

// A box with any orientation in world space.
struct BoxFrame
{
    BoxFrame(const Box& box, const Matrix4& pose);

    Vector3 ToBox(const Vector3& worldPoint) const
    {
        const Vector3 p = worldPoint - centre;
        return {Dot(p, axis[0]), Dot(p, axis[1]), Dot(p, axis[2])};
    }
    Vector3 ToWorld(const Vector3& boxPoint) const
    {
        return centre + axis[0] * boxPoint.x + axis[1] * boxPoint.y + axis[2] * boxPoint.z;
    }
    // Tests only the box's own axes; walking the tree has covered the world's.
    bool OverlapsGridBox(const CollisionMesh::GridBox& box, const Vector3& gridToWorld) const;

    Vector3 axis[3];
    Vector3 centre;
    Vector3 half;
    Vector3 bounds; // half the size along the world's axes
};
