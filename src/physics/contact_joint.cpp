#include "physics/contact_joint.h"

#include "physics/joint_maths.h"
#include "physics/rigid_body.h"

#include <algorithm>

namespace
{
// A deeper contact pushes no harder than this one, m.
constexpr float kMaxDepth = 0.5f;
// Slower hits do not bounce, m/s.
constexpr float kMinBounceSpeed = 0.05f;
} // namespace

JointInfo1 ContactJoint::GetInfo1()
{
    return {(flags & JointFlags::Friction) != 0 ? 3 : 1, 0};
}

void ContactJoint::GetInfo2(JointInfo2& info)
{
    const Vector3 arm1 = contact->position - body1->Position();
    const Vector3 arm2 = body2 ? contact->position - body2->Position() : Vector3{};
    const auto setRow = [&](int row, const Vector3& axis)
    {
        info.j1[row] = {axis, Cross(arm1, axis)};
        if (body2)
            info.j2[row] = {-axis, -Cross(arm2, axis)};
    };

    setRow(0, contact->normal);
    info.lo[0] = 0.0f;
    info.c[0] = info.stepRate * info.erp * std::clamp(contact->depth, 0.0f, kMaxDepth);
    if (flags & JointFlags::Bounce)
    {
        float speed =
            Dot(info.j1[0].linear, body1->linearVelocity) + Dot(info.j1[0].angular, body1->angularVelocity);
        if (body2)
            speed += Dot(info.j2[0].linear, body2->linearVelocity) +
                     Dot(info.j2[0].angular, body2->angularVelocity);
        if (speed < -kMinBounceSpeed)
            info.c[0] = std::max(info.c[0], -speed * restitution);
    }

    if (flags & JointFlags::Friction)
    {
        const Plane across = PlaneSpace(contact->normal);
        setRow(1, across.p);
        setRow(2, across.q);
        for (int row = 1; row < 3; ++row)
        {
            info.lo[row] = -friction;
            info.hi[row] = friction;
            info.findex[row] = 0;
        }
    }
}

void ContactJoint::TurnToWorld(const RigidBody& gone)
{
    if (body1 == &gone)
    {
        body1 = body2;
        contact->normal = -contact->normal;
        contact->velocity1 = contact->velocity2;
    }
    body2 = node1.other = node2.other = nullptr;
    // Against the world one body feels all of it.
    flags &= ~(JointFlags::ScaleBody1 | JointFlags::ScaleBody2);
}
