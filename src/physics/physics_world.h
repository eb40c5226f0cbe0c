#pragma once

#include "physics/broadphase.h"
#include "physics/contact_joint.h"
#include "physics/physics_surface.h"
#include "physics/rigid_body.h"

#include <span>
#include <vector>

class CollisionMesh;

// Simulates bodies that belong to others. A body in the world can be touched, but rests until it is enabled
// or hit.
class PhysicsWorld
{
public:
    using ContactCallback = void (*)(const ImpactEvent& event);

    PhysicsWorld();
    PhysicsWorld(const PhysicsWorld&) = delete;
    PhysicsWorld& operator=(const PhysicsWorld&) = delete;

    void AddBody(RigidBody& body);
    void RemoveBody(RigidBody& body);
    void EnableBody(RigidBody& body);
    void DisableBody(RigidBody& body);
    void UpdateBodyBounds(RigidBody& body); // call after moving the body

    // Advances by stepLength: finds what touches, lets the owners add their forces, creates contacts, solves
    // the islands one by one, and puts still bodies to rest.
    void Step();
    // Notifies the owners of all bodies that have moved since the last call. Call once per frame.
    void RunMovedCallbacks();

    // Adds a contact with the static world that an owner found in its afterMeshContactsCallback.
    void AddProbeContact(const Vector3& position, const Vector3& normal, RigidBody& body, float depth,
                         float restitution);

    // For thin, fast bodies, before a step's contacts are found. If the last step has carried the body
    // through the ground, moves it back to where it hit, touching the ground.
    void KeepAboveTrack(RigidBody& body) const;

    // Returns the number of bodies written to `out`.
    int QueryBodiesInSphere(std::span<RigidBody*> out, const Vector3& centre, float radius) const
    {
        return broadphase_.QuerySphere(out, centre, radius);
    }
    // Rotates the world's axes to those along which bodies are sorted.
    void SetBroadphaseFrame(const Matrix4& frame) { broadphase_.SetFrame(frame); }

    // Set by the owner of the world. The step's length is stored in three forms that must agree.
    const CollisionMesh* collisionMesh = nullptr;
    const PhysicsSurface* surfaces = nullptr; // the track's 64 surfaces
    float stepLength = 0.01f;                 // s
    float stepRate = 99.99999f;               // 1 / stepLength
    int stepMilliseconds = 10;
    float classMassScale = 1.0f; // how much a player's car feels of another car
    ContactCallback contactCallback = nullptr;
    float callbackThreshold = 3.0f;        // m/s
    std::vector<ImpactEvent> impactEvents; // with the track, up to the capacity; the owner empties it

    // Results of the last step, for tests and measurements.
    std::span<RigidBody* const> SimulatedBodies() const { return simulated_; }
    std::span<const ContactPoint> Contacts() const { return {contacts_.data(), contactCount_}; }

private:
    // The most contacts in a step. A heap of a thousand objects has about 4,000.
    static constexpr size_t kMaxContacts = 6144;
    static constexpr float kContactErp = 0.1f;
    static constexpr float kConstraintForceMixing = 1e-5f;

    void QueueMoved(RigidBody& body);

    enum class Meeting
    {
        Ignored, // by the first body; the other one may still take the pair
        Apart,
        Touch,
    };
    Meeting MeetingOf(RigidBody& body, RigidBody& other) const;
    void WakeTouched();
    void WakePartner(RigidBody& body);
    void EnableJointed();
    void SolveIslands();
    void SolveIsland();
    void SolveJoint(Joint& joint);
    void SolveContact(ContactJoint& joint);
    void RestIdleBodies();

    void CollisionPass();
    void CollideBodies(RigidBody& body1, RigidBody& body2, int budget);
    void RestUnfreed();
    void CollideWithTrack(RigidBody& body, int budget, int room);
    void ReportTrackHits(RigidBody& body, std::span<const ContactPoint> found);
    bool RecordTrackHit(RigidBody& body, const ContactPoint& contact) const;
    ContactJoint* NextContactJoint(RigidBody& body1, RigidBody* body2, ContactPoint& contact);
    void AddTrackContact(RigidBody& body, ContactPoint& contact);
    void AddBodyContact(RigidBody& body1, RigidBody& body2, ContactPoint& contact);

    Broadphase broadphase_;
    std::vector<RigidBody*> simulated_; // in the order in which they were enabled
    std::vector<RigidBody*> moved_;     // waiting for their movedCallback
    std::vector<Broadphase::Pair> touching_;
    std::vector<RigidBody*> chosen_; // selected by one pass over the simulated bodies, for the code after it
    std::vector<ContactPoint> contacts_;
    size_t contactCount_ = 0;
    std::vector<ContactJoint> contactJoints_;
    size_t contactJointCount_ = 0;
    std::vector<RigidBody*> islandBodies_;
    std::vector<Joint*> islandJoints_;
    std::vector<Inertia> inverseInertias_; // for the island's bodies
};
