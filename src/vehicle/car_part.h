#pragma once

#include "physics/rigid_body.h"
#include "render/mesh_node.h"
#include "vehicle/crash_group.h"
#include "world/ground_light.h"

#include <deque>
#include <string>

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
    void AttachNode();

    // With the car, whenever it enters or leaves the race.
    virtual void AddToScene(GroundLightRecord& light);
    virtual void RemoveFromScene();

    virtual void Step(float stepLength);
    // The car's contacts of the last pictures, in its frame.
    virtual void TakeContacts(const ContactArray& contacts);
    void Release();
    virtual void ResetPose(); // the car was put somewhere else
    virtual void Lock();      // repaired

    const std::string& Name() const { return node->name; }

    PartState state = PART_ATTACHED;
    MeshNode* node;
    CarPart* parent = nullptr; // moves with that one
    std::string parentName;
    CrashGroup* crashGroup = nullptr;
    RigidBody body;
    BodyShape shape;
    GroundLightRecord groundLight; // where it lies
    Matrix4 restPose;              // in the parent's frame or the car's
    Vector3 pivot;                 // of its hinge, in the car's frame

protected:
    // For a lid, which reads its values itself.
    CarPart(const PartMount& mount, MeshNode& node);
    void ReadStrength(const ScriptValueRef& panel);

    // Dents the part, and gives the contacts that reach it, until the next call.
    const ContactArray& CollectContacts(const ContactArray& contacts);
    Vector3 RestTranslation() const { return restPose.Translation(); }
    Vector3 ChassisVelocityAtNode() const;
    void SetNodeToBody();
    void TakeOutOfCar(); // the body goes where the node is
    void PutIntoWorld();

    struct Hinge
    {
        bool exists = false;
        Vector3 position;                      // in the car's frame
        Vector3 minAngle, maxAngle, restAngle; // rad, about the car's axes
        Vector3 stiffness;                     // rad/s for each step and radian
    };

    PartMount mount_;
    Hinge hinge_;
    Vector2 unlockMomentum_; // N s: hangs loose, and swings as far as it can
    float releaseMomentum_ = 0.0f;
    float accumulatedMomentum_ = 0.0f; // of all blows since the last repair
    CrashStrength strength_;

private:
    void ReadHinge(const ScriptValueRef& joint, const std::deque<SceneNode>& dummies);
    void Unlock();
    void Swing(float stepLength);
    static void ApplyGravity(float stepLength, void* part);
    static void OnBodyMoved(float stepLength, void* part);

    Vector3 looseAngles_, looseAngularVelocity_; // about the car's axes
    Vector3 hingeVelocity_;                      // a step ago
    GroundLightRecord* carLight_ = nullptr;
    friend class CarParts;
};
