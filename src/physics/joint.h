#pragma once

#include "core/maths.h"
#include "physics/lcp.h"

#include <cstdint>
#include <limits>

class Joint;
class RigidBody;

constexpr int kMaxJointRows = kMaxLcpRows; // each joint is one problem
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

// A joint in the lists of one of its bodies.
struct JointNode
{
    Joint* joint = nullptr;
    RigidBody* other = nullptr; // the body at the other end; null: the static world
    JointNode* next = nullptr;  // in the list of this step
};

// How a joint breaks. Flags, values and the record itself are its owner's.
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
    int unbounded = 0; // so many of them, the first ones, push and pull without limit
};

struct JacobianRow
{
    Vector3 linear;
    Vector3 angular;
};

// The rows of one step. Each asks for a relative speed c along its Jacobian, by a
// force between lo and hi; findex names the row whose force scales these bounds.
struct JointInfo2
{
    float stepRate;
    float erp; // the part of an error that one step corrects
    JacobianRow j1[kMaxJointRows];
    JacobianRow j2[kMaxJointRows];
    float c[kMaxJointRows];
    float cfm[kMaxJointRows];
    float lo[kMaxJointRows];
    float hi[kMaxJointRows];
    int findex[kMaxJointRows];
};

// Holds two bodies together, or one and the static world. Its owner attaches it,
// then sets anchor and axes while the bodies stand in their rest pose.
class Joint
{
public:
    explicit Joint(JointType jointType) : type(jointType) {}
    virtual ~Joint();
    Joint(const Joint&) = delete;
    Joint& operator=(const Joint&) = delete;

    // What the joint asks of the solver. Contacts have no rows: they are solved in closed form.
    virtual JointInfo1 GetInfo1() { return {}; }
    virtual void GetInfo2(JointInfo2&) {}

    // Joins the two, also when the joint is broken. Without a second body: to the static world.
    void Attach(RigidBody& first, RigidBody* second);
    void Detach();
    void Forget(const RigidBody& body); // for a body that ends before its joint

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

// The point where two bodies meet, seen by each; the world sees it in its own frame.
struct JointAnchor
{
    Vector3 anchor1;
    Vector3 anchor2;

    void Set(const Joint& joint, const Vector3& worldPoint);
};

// The limits and the motor of one rotation. It stands inside the limits, at the
// lower or at the upper stop.
struct JointLimitMotor
{
    float loStop = -kUnbounded; // rad
    float hiStop = kUnbounded;
    float velocity = 0.0f; // the motor's aim, rad/s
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
