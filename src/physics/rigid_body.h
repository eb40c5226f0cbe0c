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
    Simulated = 0x1,      // set and cleared by the world alone
    TrackCollision = 0x2, // collides with the collision mesh
    MaySleep = 0x4,       // comes to rest by itself after some quiet steps
    TrackGrip = 0x8,      // 1.25 times the ground's friction
    PoseChanged = 0x10,
    BoundsChanged = 0x20,
    Woken = 0x40,    // simulated for this step only, unless a contact is strong enough to free it
    TwoBoxes = 0x80, // meets other bodies with the shape's two sub-boxes
    RecordsBodyHits = 0x100,
    InCollision = 0x200,
    ImpactEvents = 0x400,
    Untouched = 0x800, // never simulated since its owner placed it
    MovedQueued = 0x1000,
    RecordsTrackHits = 0x2000,
    RecordsOnlyClass1000 = 0x4000, // hits by bodies whose bonusType is 1000
    KeepsTouchedAwake = 0x8000,
    NeverSleeps = 0x10000,
    SumsImpulses = 0x40000,
    Trigger = 0x80000, // is reported, never collided with
    Triggered = 0x100000,
    HeavyClass = 0x200000,
    WorldFrameRecords = 0x400000,
    PlayerClass = 0x800000,
    CarBody = 0x1000000,
};
}

struct BodyShape
{
    uint32_t kind = 0;             // the owner's; the engine does not read it
    const Box* subBoxes = nullptr; // two, for a body with TwoBoxes
    Box box;
    Vector3 unitInertia; // principal moments for 1 kg
    Vector3 unitInverseInertia;

    void SetInertia(const Vector3& inertia);
};

// Bodies that wake together: a hit that frees one frees all. Members are linked, newest first.
struct BodyGroup
{
    int count = 0;
    RigidBody* head = nullptr;

    void Add(RigidBody& body);
    void Attach();  // makes all members belong to the group again
    void Release(); // lets all members go their own ways
};

// A simulated body, embedded in whatever moves: a car, a wheel, a sign, a bone.
// Its owner sets shape, mass and flags, hands it to a PhysicsWorld, and adds all
// outer forces, gravity included, in preStepCallback. Who writes the pose between
// steps sets PoseChanged and calls PhysicsWorld::UpdateBodyBounds.
class RigidBody
{
public:
    using StepCallback = void (*)(float stepLength, void* userData);
    using TouchCallback = void (*)(RigidBody* touched, void* userData);

    RigidBody();
    ~RigidBody(); // the owner has taken the body out of its world before
    RigidBody(const RigidBody&) = delete;
    RigidBody& operator=(const RigidBody&) = delete;

    bool Has(uint32_t bodyFlags) const { return (flags & bodyFlags) != 0; } // any of them
    Vector3 Position() const { return pose.Translation(); }
    Vector3 VelocityAt(const Vector3& worldPoint) const
    {
        return linearVelocity + Cross(angularVelocity, worldPoint - Position());
    }
    void SetMass(float kilograms) { mass = kilograms, inverseMass = 1.0f / kilograms; }
    void SetPose(const Matrix4& newPose); // with the orientation and PoseChanged

    // Zeroes velocities, forces and the counters of steps: for a body that is placed anew.
    void ClearAccumulators();

    // One step of a body that no world solves.
    void IntegrateFree(float stepLength);
    void Integrate(float stepLength, const Inertia& inverseWorldInertia);

    // The joints of this step, newest first. The world does this for every body that it
    // enables or steps.
    void BuildJointList();
    void PushStepJoint(JointNode& node);
    void AttachJoint(JointNode& node); // no effect when it is attached
    void DetachJoint(JointNode& node); // no effect when it is not
    // For a body that goes back to rest while others touch it: its contacts turn to the static world.
    void ConvertContactsToWorld();

    // How it moves. Each step reads these for all bodies, so they stand side by side.
    Matrix4 pose; // rows 0 to 2: the body's axes; row 3: its centre of mass
    Quaternion orientation;
    Vector3 linearVelocity; // m/s
    float inverseMass = 0.0f;
    Vector3 angularVelocity; // rad/s, along the world's axes
    uint32_t flags;
    Vector3 force; // N, gathered until the next step
    int islandState = 0;
    Vector3 torque; // N m, along the world's axes
    float mass = 0.0f;
    BodyShape* shape = nullptr;
    JointNode* stepJoints = nullptr;

    // Whom it meets, and what comes of it
    uint32_t category = 0;
    uint32_t collideMask = 0; // the categories that it meets
    int ownerId = 0;          // bodies with the same number never meet, unless it is 0
    int number = -1;          // the world's number for it while InCollision
    float restitution = 0.3f;
    float contactMassScale = 0.2f; // what a HeavyClass body feels of a loose object
    float impulseSum = 0.0f;       // N s, while SumsImpulses; the owner resets it
    int collisionSound = 0;        // 0 is silent
    int bonusType = 0;
    RigidBody* creditBody = nullptr;          // whose merit it is that this body moves
    ContactArray* collisionRecords = nullptr; // filled up to its capacity

    // Its rest. A hit must be so fast, in m/s, to free it: now, and once it has been freed.
    float wakeThreshold = 1.25f;
    float reactivationThreshold = 1.25f;
    int idleSteps = 0;  // in a row, at rest
    int awakeSteps = 0; // since it was enabled

    // Who moves with it
    BodyGroup* group = nullptr;
    RigidBody* nextInGroup = nullptr;
    std::vector<JointNode*> jointNodes; // each names the body at the other end

    // What its owner hears
    void* userData = nullptr; // handed to the callbacks
    StepCallback preStepCallback = nullptr;
    StepCallback movedCallback = nullptr; // once a frame
    StepCallback afterMeshContactsCallback = nullptr;
    StepCallback wokenCallback = nullptr;
    TouchCallback touchCallback = nullptr; // on the credited body
};

// Numbers for RigidBody::ownerId.
int NextBodyId();
