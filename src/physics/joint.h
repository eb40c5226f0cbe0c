#pragma once

#include "core/maths.h"
#include "physics/lcp.h"

#include <cstdint>
#include <limits>

class Joint;
class RigidBody;

constexpr int kMaxJointRows = kMaxLcpRows; // each joint is solved as one problem
constexpr float kUnbounded = std::numeric_limits<float>::infinity();

enum class JointType : int
{
    Contact = 0,
    Hinge = 2,
    Universal = 3,
    LimitedBall = 4,
};

namespace JointFlags
{
enum : uint32_t
{
    Friction = 0x1,
    Bounce = 0x2,
    Enabled = 0x4,
    ScaleBody1 = 0x10,
    ScaleBody2 = 0x20,
};
}

// A joint's entry in the lists of one of its bodies.
struct JointNode
{
    Joint* joint = nullptr;
    RigidBody* other = nullptr; // the body at the other end; null: the static world
    JointNode* next = nullptr;  // in the list for this step
};

// How a joint breaks. The owner keeps the record and sets its flags and values.
struct BreakRecord
{
    enum : uint32_t
    {
        Broken = 0x1,
        DetachWhenBroken = 0x2,
        TestForce = 0x4,
        TestTorque = 0x8,
        TrackCollisionWhenBroken = 0x10,
    };
    uint32_t flags = 0;
    float maxForce = 0.0f;
    float maxTorque = 0.0f;
};

struct JointInfo1
{
    int rows = 0;
    int unbounded = 0; // number of leading rows whose force has no limits
};

struct JacobianRow
{
    Vector3 linear;
    Vector3 angular;
};

// The rows for one step. Each asks for a relative speed c along its Jacobian, with a force between lo and hi.
// findex names the row whose force scales these limits.
struct JointInfo2
{
    float stepRate;
    float erp; // share of an error that is corrected in one step
    JacobianRow j1[kMaxJointRows];
    JacobianRow j2[kMaxJointRows];
    float c[kMaxJointRows];
    float cfm[kMaxJointRows];
    float lo[kMaxJointRows];
    float hi[kMaxJointRows];
    int findex[kMaxJointRows];
};

// Holds two bodies together, or a body and the static world. The owner attaches it, then sets anchor and axes
// with the bodies in their rest pose.
class Joint
{
public:
    explicit Joint(JointType jointType) : type(jointType) {}
    virtual ~Joint();
    Joint(const Joint&) = delete;
    Joint& operator=(const Joint&) = delete;

    // What the joint needs from the solver. Contacts have no rows, as they are solved in closed form.
    virtual JointInfo1 GetInfo1() { return {}; }
    virtual void GetInfo2(JointInfo2&) {}

    // Joins the two bodies, even if the joint was broken. Without a second body, joins the first to the
    // static world.
    void Attach(RigidBody& first, RigidBody* second);
    void Detach();
    void Forget(const RigidBody& body); // for a body destroyed before its joint

    bool IsEnabled() const { return (flags & JointFlags::Enabled) != 0; }

    JointType type;
    uint32_t flags = JointFlags::Enabled;
    RigidBody* body1 = nullptr;
    RigidBody* body2 = nullptr;         // null: the static world
    JointNode node1{.joint = this};     // in body 1's lists
    JointNode node2{.joint = this};     // in body 2's lists
    BreakRecord* breakRecord = nullptr; // null: never breaks
    bool inIsland = false;              // as of this step
};

// The point where two bodies are joined, in each body's frame, or in world space for the static world.
struct JointAnchor
{
    Vector3 anchor1;
    Vector3 anchor2;

    void Set(const Joint& joint, const Vector3& worldPoint);
};

// The limits and motor of one rotation. Its state is inside the limits, at the lower stop or at the upper
// stop.
struct JointLimitMotor
{
    float loStop = -kUnbounded; // rad
    float hiStop = kUnbounded;
    float velocity = 0.0f; // the motor's target, rad/s
    float maxForce = 0.0f; // N m; 0: no motor
    float loBounce = 0.0f;
    float hiBounce = 0.0f;
    float cfm = 1e-5f;
    float stopCfm = 1e-5f;
    float stopErp = 0.1f;
    float fudge = 1.0f; // weakens a motor that drives away from its stop
    int limitState = 0; // 0 inside, 1 at loStop, 2 at hiStop
    float limitError = 0.0f;

    bool TestLimit(float angle);
    bool AddRow(const Vector3& axis, JointInfo2& info, int row, Joint& joint) const;
};
