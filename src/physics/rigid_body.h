#pragma once

#include "core/maths.h"
#include "physics/box.h"
#include "physics/contact_records.h"
#include "physics/inertia.h"

#include <cstdint>
#include <vector>

class RigidBody;
struct JointNode;

namespace BodyFlags
{
enum : uint32_t
{
    Simulated = 0x1,      // changed only by the world
    TrackCollision = 0x2, // collides with the collision mesh
    MaySleep = 0x4,       // goes to rest by itself after some quiet steps
    TrackGrip = 0x8,      // 1.25 times the ground's friction
    PoseChanged = 0x10,
    BoundsChanged = 0x20,
    Woken = 0x40,    // simulated for this step only, unless a contact is strong enough to free it
    TwoBoxes = 0x80, // collides with other bodies using the shape's two sub-boxes
    RecordsBodyHits = 0x100,
    InCollision = 0x200,
    ImpactEvents = 0x400,
    Untouched = 0x800, // not simulated since its owner placed it
    MovedQueued = 0x1000,
    RecordsTrackHits = 0x2000,
    RecordsOnlyClass1000 = 0x4000, // only hits by bodies whose bonusType is 1000
    KeepsTouchedAwake = 0x8000,
    NeverSleeps = 0x10000,
    SumsImpulses = 0x40000,
    Trigger = 0x80000, // reports contacts, but never collides
    Triggered = 0x100000,
    HeavyClass = 0x200000,
    WorldFrameRecords = 0x400000,
    PlayerClass = 0x800000,
    CarBody = 0x1000000,
};
}

struct BodyShape
{
    uint32_t kind = 0;             // for the owner; the physics does not read it
    const Box* subBoxes = nullptr; // two, for a body with TwoBoxes
    Box box;
    Vector3 unitInertia; // principal moments of inertia for 1 kg
    Vector3 unitInverseInertia;

    void SetInertia(const Vector3& inertia);
};

// Bodies that wake together: a hit that frees one frees all. Members are linked, newest first.
struct BodyGroup
{
    int count = 0;
    RigidBody* head = nullptr;

    void Add(RigidBody& body);
    void Attach();  // assigns all members to the group again
    void Release(); // makes all members independent
};

// A simulated body, embedded in whatever moves: a car, a wheel, a sign, a bone. Its owner sets shape, mass
// and flags, adds it to a PhysicsWorld, and applies all external forces, including gravity, in
// preStepCallback. Code that changes the pose between steps must set PoseChanged and call
// PhysicsWorld::UpdateBodyBounds.
class RigidBody
{
public:
    using StepCallback = void (*)(float stepLength, void* userData);
    using TouchCallback = void (*)(RigidBody* touched, void* userData);

    RigidBody();
    ~RigidBody(); // the owner must have removed the body from its world
    RigidBody(const RigidBody&) = delete;
    RigidBody& operator=(const RigidBody&) = delete;

    bool Has(uint32_t bodyFlags) const { return (flags & bodyFlags) != 0; } // any of these flags
    Vector3 Position() const { return pose.Translation(); }
    Vector3 VelocityAt(const Vector3& worldPoint) const
    {
        return linearVelocity + Cross(angularVelocity, worldPoint - Position());
    }
    void SetMass(float kilograms)
    {
        mass = kilograms;
        inverseMass = 1.0f / kilograms;
    }
    void SetPose(const Matrix4& newPose); // updates the orientation and sets PoseChanged

    // Resets velocities, forces and step counters, for a body moved to a new place.
    void ClearAccumulators();

    // A step for a body that is not in a world.
    void IntegrateFree(float stepLength);
    void Integrate(float stepLength, const Inertia& inverseWorldInertia);

    // Builds the list of joints for this step, newest first. The world does this for every body that it
    // enables or steps.
    void BuildJointList();
    void PushStepJoint(JointNode& node);
    void AttachJoint(JointNode& node); // does nothing if it is already attached
    void DetachJoint(JointNode& node); // does nothing if it is not attached
    // For a body that goes back to rest while others touch it: they then touch the static world instead.
    void ConvertContactsToWorld();

    // Motion. Each step reads these for all bodies, so they are kept together.
    Matrix4 pose; // rows 0 to 2: the body's axes; row 3: its centre of mass
    Quaternion orientation;
    Vector3 linearVelocity; // m/s
    float inverseMass = 0.0f;
    Vector3 angularVelocity; // rad/s, about the world's axes
    uint32_t flags;
    Vector3 force; // N, accumulated until the next step
    int islandState = 0;
    Vector3 torque; // N m, along the world's axes
    float mass = 0.0f;
    BodyShape* shape = nullptr;
    JointNode* stepJoints = nullptr;

    // Collisions
    uint32_t category = 0;
    uint32_t collideMask = 0; // the categories that it collides with
    int ownerId = 0;          // bodies with the same number never collide, unless it is 0
    int number = -1;          // assigned by the world while InCollision
    float restitution = 0.3f;
    float contactMassScale = 0.2f; // how much a HeavyClass body feels of a loose object
    float impulseSum = 0.0f;       // N s, accumulated with SumsImpulses; the owner resets it
    int collisionSound = 0;        // 0: silent
    int bonusType = 0;
    RigidBody* creditBody = nullptr;          // the body that gets the credit for moving this one
    ContactArray* collisionRecords = nullptr; // filled up to its capacity

    // Rest. The speed of a hit that frees the body, in m/s: at present, and after it has been freed once.
    float wakeThreshold = 1.25f;
    float reactivationThreshold = 1.25f;
    int idleSteps = 0;  // consecutive steps nearly at rest
    int awakeSteps = 0; // steps since it was enabled

    // Bodies that move with it.
    BodyGroup* group = nullptr;
    RigidBody* nextInGroup = nullptr;
    std::vector<JointNode*> jointNodes; // each names the body at the other end

    // Callbacks
    void* userData = nullptr; // passed to the callbacks
    StepCallback preStepCallback = nullptr;
    StepCallback movedCallback = nullptr; // once per frame
    StepCallback afterMeshContactsCallback = nullptr;
    StepCallback wokenCallback = nullptr;
    TouchCallback touchCallback = nullptr; // called for the credited body
};

// Returns a new number for RigidBody::ownerId.
int NextBodyId();
