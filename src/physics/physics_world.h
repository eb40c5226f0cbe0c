#pragma once

#include "physics/contact_records.h"
#include "physics/physics_surface.h"
#include "physics/rigid_body.h"

#include <span>
#include <vector>

class CollisionMesh;

// Steps bodies that others own. A body in the world is touchable and rests until
// it is enabled or hit.
class PhysicsWorld
{
public:
    using ContactCallback = void (*)(const ImpactEvent& event);

    PhysicsWorld();
    ~PhysicsWorld();
    PhysicsWorld(const PhysicsWorld&) = delete;
    PhysicsWorld& operator=(const PhysicsWorld&) = delete;

    void AddBody(RigidBody& body);
    void RemoveBody(RigidBody& body);
    void EnableBody(RigidBody& body);
    void DisableBody(RigidBody& body);
    void UpdateBodyBounds(RigidBody& body); // after its owner has moved it

    // Advances by stepLength.
    void Step();
    // Tells the owners of all bodies that moved since the last call; once a frame.
    void RunMovedCallbacks();

    // A contact with the static world that an owner found itself, in its afterMeshContactsCallback.
    void AddProbeContact(const Vector3& position, const Vector3& normal, RigidBody& body, float depth,
                         float restitution);

    // Gives the number of bodies written to `out`.
    int QueryBodiesInSphere(std::span<RigidBody*> out, const Vector3& centre, float radius) const;
    // Turns the world's axes into those that the bodies are sorted along.
    void SetBroadphaseFrame(const Matrix4& frame);

    // The owner's.
    const CollisionMesh* collisionMesh = nullptr;
    const PhysicsSurface* surfaces = nullptr; // the track's 64
    float stepLength = 0.01f;                 // s
    float stepRate = 99.99999f;               // 1 / stepLength
    int stepMilliseconds = 10;
    float classMassScale = 1.0f; // what a player's car feels of another car
    ContactCallback contactCallback = nullptr;
    float callbackThreshold = 0.0f;        // m/s
    std::vector<ImpactEvent> impactEvents; // against the track, up to the capacity; the owner empties it
};
