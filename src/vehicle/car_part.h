#pragma once

#include "physics/rigid_body.h"
#include "render/mesh_node.h"
#include "vehicle/crash_group.h"
#include "world/ground_light.h"

#include <deque>
#include <string>

class PhysicsWorld;
class ScriptState;
class ScriptValueRef;

// The car that a part belongs to: the body that it may tear itself away from, and the
// node that it hangs on.
struct PartMount
{
    RigidBody& chassis;
    SceneNode& root;
};

enum PartState
{
    PART_ATTACHED,
    PART_LOOSE,    // hangs on its hinge and swings
    PART_RELEASED, // lies or flies about, as a body of its own
};

// Something that can come off a car: a bumper, a mirror, an exhaust. Blows add up until
// it hangs loose, and then until it falls off.
class CarPart
{
public:
    // Reads the global of the panels' script that is named after the node.
    CarPart(const PartMount& mount, MeshNode& node, ScriptState& panels,
            const std::deque<SceneNode>& dummies);
    virtual ~CarPart();
    CarPart(const CarPart&) = delete;
    CarPart& operator=(const CarPart&) = delete;

    virtual void SetPivot(const Vector3& point) { pivot = point; }
    void SetParent(CarPart& newParent); // from now on it moves with that part
    void AttachNode();
    // Some parts have a second shape, for another engine below it.
    void UseNode(MeshNode& newNode, CrashGroup* itsCrashGroup);

    // With the car, whenever it enters or leaves the race.
    void AddToScene(GroundLightRecord& carLight);
    void RemoveFromScene();

    virtual void Step(float stepLength);
    // The car's contacts of the last pictures, in its frame.
    virtual void TakeContacts(const ContactArray& contacts);
    void Release();
    virtual void ResetPose(); // the car was put somewhere else
    virtual void Lock();      // repaired

    const std::string& Name() const { return node->name; }

    PartState state = PART_ATTACHED;
    MeshNode* node;
    CarPart* parent = nullptr;
    std::string parentName; // as its panel says
    CrashGroup* crashGroup = nullptr;
    RigidBody body; // in the physics while it moves by itself
    BodyShape shape;
    GroundLightRecord groundLight; // where it lies
    Matrix4 restPose;              // in the parent's frame, or the car's
    Vector3 pivot;                 // of its hinge, in the car's frame

protected:
    // For a lid, which reads its panel itself.
    CarPart(const PartMount& mount, MeshNode& node);
    void ReadPanel(const ScriptValueRef& panel);

    // Dents the part. Gives the contacts that reached it, until the next call.
    const ContactArray& DentBy(const ContactArray& contacts);
    Vector3 ChassisVelocityAtNode() const;
    virtual void Unlock(); // it hangs loose from now on, if it has a hinge
    // Others are moved by the car alone.
    virtual bool HasBodyInWorld() const { return state == PART_RELEASED; }
    virtual void PutIntoWorld();
    virtual void TakeOutOfWorld();
    // Leaves the car: its body begins where the node is.
    void BecomeBody();
    void LieInOwnLight() { node->groundLight = &groundLight; }

    PartMount mount_;
    Vector2 unlockMomentum_;           // N s: it hangs loose, and it swings as far as it can
    float releaseMomentum_ = 0.0f;     // and it falls off
    float accumulatedMomentum_ = 0.0f; // of all blows since the last repair

private:
    struct Hinge
    {
        bool exists = false;
        Vector3 position;                      // in the frame of the rest pose
        Vector3 minAngle, maxAngle, restAngle; // rad, about the car's axes
        Vector3 stiffness;                     // rad/s for each step and radian
    };

    void ReadHinge(const ScriptValueRef& joint, const std::deque<SceneNode>& dummies);
    Vector3 TorqueOnHinge(float stepLength);
    void Swing(float stepLength);
    void HoldAngle(int axis, float share);
    static void ApplyGravity(float stepLength, void* part);
    static void OnBodyMoved(float stepLength, void* part);

    CrashStrength strength_;
    Hinge hinge_;
    Vector3 parentOffset_;                       // from the car's origin to the parent's
    Vector3 looseAngles_, looseAngularVelocity_; // about the car's axes
    Vector3 hingeVelocity_;                      // a step ago
    GroundLightRecord* carLight_ = nullptr;
    PhysicsWorld* world_ = nullptr; // while the body is in it
};
