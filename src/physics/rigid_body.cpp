/*
 * Moves rigid bodies and keeps their lists of joints and groups. Integrate turns the accumulated
 * force and torque into velocities and these into a new pose, and empties the accumulators for the
 * next step. BuildJointList restarts the step's list from the attached joints, and PushStepJoint
 * adds to its front. Step lists and groups are linked through their own members, so a node or body
 * can be in just one such list at a time.
 */
#include "physics/rigid_body.h"

#include "physics/contact_joint.h"
#include "physics/inertia.h"

#include <algorithm>

namespace
{
constexpr float kMaxSpin = 20.0f;       // rad/s, about each of the world's axes
constexpr float kLinearDamping = 0.01f; // per second
constexpr float kAngularDamping = 0.05f;

// NaN becomes the lower bound.
float ClampSpin(float speed)
{
    if (!(speed > -kMaxSpin))
        return -kMaxSpin;
    return speed < kMaxSpin ? speed : kMaxSpin;
}

Quaternion Turned(const Quaternion& q, const Vector3& angularVelocity, float stepLength)
{
    // Adds the change of q over the step to first order, then restores unit length, which the sum
    // exceeds. From no rotation, 2 rad/s about z for 0.01 s gives z = 0.01 and w = 1, a turn of
    // about 0.02 rad.
    const Vector3 w = angularVelocity * (0.5f * stepLength);
    const Quaternion r{q.x + w.x * q.w + w.y * q.z - w.z * q.y, q.y + w.y * q.w + w.z * q.x - w.x * q.z,
                       q.z + w.z * q.w + w.x * q.y - w.y * q.x, q.w - (w.x * q.x + w.y * q.y + w.z * q.z)};
    const float scale = 1.0f / std::sqrt(r.x * r.x + r.y * r.y + r.z * r.z + r.w * r.w);
    return {r.x * scale, r.y * scale, r.z * scale, r.w * scale};
}
} // namespace

void BodyShape::SetInertia(const Vector3& inertia)
{
    unitInertia = inertia;
    unitInverseInertia = {1.0f / inertia.x, 1.0f / inertia.y, 1.0f / inertia.z};
}

RigidBody::RigidBody() : flags(BodyFlags::TrackCollision | BodyFlags::PoseChanged | BodyFlags::BoundsChanged)
{
}

RigidBody::~RigidBody()
{
    // A joint may outlive its bodies.
    for (JointNode* node : jointNodes)
        node->joint->Forget(*this);
}

void RigidBody::SetPose(const Matrix4& newPose)
{
    pose = newPose;
    QuaternionFromMatrix(pose, orientation);
    flags |= BodyFlags::PoseChanged;
}

void RigidBody::ClearAccumulators()
{
    linearVelocity = angularVelocity = force = torque = {};
    idleSteps = awakeSteps = 0;
}

void RigidBody::IntegrateFree(float stepLength)
{
    // Must come before Integrate, which uses up the torque.
    torque -= GyroscopicTorque(*this);
    Integrate(stepLength, InverseWorldInertia(*this));
}

void RigidBody::Integrate(float stepLength, const Inertia& inverseWorldInertia)
{
    linearVelocity += force * (stepLength * inverseMass);
    angularVelocity += inverseWorldInertia * (torque * stepLength);
    force = torque = {};

    for (int axis = 0; axis < 3; ++axis)
        angularVelocity[axis] = ClampSpin(angularVelocity[axis]);

    // The pose moves with the velocities just updated (semi-implicit Euler). Damping follows, so
    // it first shows in the next step's motion.
    pose.SetTranslation(Position() + linearVelocity * stepLength);
    orientation = Turned(orientation, angularVelocity, stepLength);
    MatrixFromQuaternion(pose, orientation);
    flags |= BodyFlags::PoseChanged;

    linearVelocity -= linearVelocity * (stepLength * kLinearDamping);
    angularVelocity -= angularVelocity * (stepLength * kAngularDamping);
}

void RigidBody::BuildJointList()
{
    stepJoints = nullptr;
    for (JointNode* node : jointNodes)
    {
        node->joint->inIsland = false;
        PushStepJoint(*node);
    }
}

void RigidBody::PushStepJoint(JointNode& node)
{
    // A node must not be pushed twice between rebuilds. Pushing the head again would link it to
    // itself, and a walk along the list would never end.
    node.next = stepJoints;
    stepJoints = &node;
}

void RigidBody::ConvertContactsToWorld()
{
    for (JointNode* node = stepJoints; node; node = node->next)
    {
        if (node->other && node->joint->type == JointType::Contact)
            static_cast<ContactJoint*>(node->joint)->TurnToWorld(*this);
    }
}

void RigidBody::AttachJoint(JointNode& node)
{
    if (std::ranges::find(jointNodes, &node) == jointNodes.end())
        jointNodes.push_back(&node);
}

void RigidBody::DetachJoint(JointNode& node)
{
    if (const auto found = std::ranges::find(jointNodes, &node); found != jointNodes.end())
        jointNodes.erase(found);
}

void BodyGroup::Add(RigidBody& body)
{
    // Must not be called for a body that is already a member: it would be counted twice and its
    // link overwritten.
    ++count;
    body.group = this;
    body.nextInGroup = head;
    head = &body;
}

void BodyGroup::Attach()
{
    for (RigidBody* body = head; body; body = body->nextInGroup)
        body->group = this;
}

void BodyGroup::Release()
{
    for (RigidBody* body = head; body; body = body->nextInGroup)
    {
        // The list and the count stay, so that Attach can restore the group.
        body->group = nullptr;
        body->flags &= ~BodyFlags::Woken;
    }
}

int NextBodyId()
{
    static uint32_t next = 0;
    // Skips 0 when the counter wraps, since an ownerId of 0 does not keep bodies from colliding.
    if (++next == 0)
        ++next;
    return static_cast<int>(next);
}
