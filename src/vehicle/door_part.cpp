#include "vehicle/door_part.h"

#include "physics/physics_world.h"
#include "world/track.h"

#include <cmath>

namespace
{
constexpr float kWidestAngle = 1.2566371f; // rad: 72 degrees
// How many times the door's own weight the hinge holds, as a force and as a torque.
constexpr float kBreakForce = 2452.5f, kBreakTorque = 1177.2f;

// It bounces off the open stop, but hardly when it shuts. A little friction slows it.
JointLimitMotor DoorLimits(bool isRight)
{
    constexpr float kOpenBounce = 0.5f, kShutBounce = 0.01f;
    JointLimitMotor limit;
    limit.loStop = isRight ? -kWidestAngle : 0.0f;
    limit.hiStop = isRight ? 0.0f : kWidestAngle;
    limit.loBounce = isRight ? kOpenBounce : kShutBounce;
    limit.hiBounce = isRight ? kShutBounce : kOpenBounce;
    limit.maxForce = 10.0f;
    limit.stopErp = 0.8f;
    limit.fudge = 0.1f;
    return limit;
}
} // namespace

DoorPart::DoorPart(const PartMount& mount, MeshNode& meshNode, bool isRight, ScriptState& panels,
                   const std::deque<SceneNode>& dummies)
    : CarPart(mount, meshNode, panels, dummies)
{
    break_.flags = BreakRecord::DetachWhenBroken | BreakRecord::TestForce | BreakRecord::TestTorque;
    break_.maxForce = body.mass * kBreakForce;
    break_.maxTorque = body.mass * kBreakTorque;
    joint_.breakRecord = &break_;
    joint_.limit = DoorLimits(isRight);
    SetPivot(restPose.Translation() + Vector3{0, 0, 0.5f});
}

// A loose door is a body on its hinge. The joint stores its position on both bodies.
void DoorPart::PutIntoWorld()
{
    if (state == PART_LOOSE)
    {
        joint_.Attach(body, &mount_.chassis);
        break_.flags &= ~BreakRecord::Broken;
    }
    CarPart::PutIntoWorld();
}

void DoorPart::TakeOutOfWorld()
{
    joint_.Detach();
    CarPart::TakeOutOfWorld();
}

void DoorPart::Unlock()
{
    closedTime_ = 0.0f;
    state = PART_LOOSE;
    body.flags &= ~BodyFlags::MaySleep;
    BecomeBody();
    joint_.SetAnchor(TransformPoint(pivot, mount_.chassis.pose));
    joint_.SetAxis(mount_.chassis.pose.Row(1));
    joint_.SetReferenceRotation();
}

void DoorPart::TearOff()
{
    joint_.Detach();
    state = PART_RELEASED;
    body.flags |= BodyFlags::MaySleep;
    LieInOwnLight();
}

void DoorPart::TakeContacts(const ContactArray& contacts)
{
    if (state == PART_RELEASED || contacts.empty())
        return;
    for (const CollisionContact& contact : DentBy(contacts))
    {
        accumulatedMomentum_ += contact.impulse;
        if (state == PART_LOOSE && accumulatedMomentum_ > releaseMomentum_)
            return TearOff();
        if (state == PART_ATTACHED && accumulatedMomentum_ > unlockMomentum_.x)
            Unlock();
    }
}

bool DoorPart::IsShut() const
{
    constexpr float kAlmost = 0.01f; // rad
    return std::abs(joint_.angle) < kAlmost;
}

void DoorPart::Step(float stepLength)
{
    constexpr float kLatchTime = 1.0f; // s
    if (state != PART_LOOSE)
        return;
    node->local = node->world = body.pose;
    if (!joint_.IsEnabled())
        return TearOff(); // the hinge has broken
    closedTime_ = IsShut() ? closedTime_ + stepLength : 0.0f;
    if (closedTime_ <= kLatchTime)
        return;
    closedTime_ = 0.0f;
    TakeOutOfWorld();
    state = PART_ATTACHED;
    AttachNode();
    ResetPose();
}

void DoorPart::ResetPose()
{
    groundLight.isDirty = true;
    if (state != PART_LOOSE)
        return;
    node->local = restPose;
    Matrix4 pose;
    MatrixMultiplyAffine(pose, restPose, mount_.chassis.pose);
    body.SetPose(pose);
    body.ClearAccumulators();
    body.linearVelocity = mount_.chassis.linearVelocity;
    if (PhysicsWorld* world = GetCurrentTrack() ? GetCurrentTrack()->physicsWorld : nullptr)
        world->UpdateBodyBounds(body);
}

void DoorPart::Lock()
{
    CarPart::Lock();
    break_.flags &= ~BreakRecord::Broken;
}
