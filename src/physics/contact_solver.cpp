#include "physics/joint_maths.h"
#include "physics/physics_world.h"

#include <algorithm>

// Most of what has to be solved are contacts, and they are simple enough for a closed form: a force along the
// normal, and two across it that are limited by friction.

namespace
{
// m; deeper contacts push no harder than this
constexpr float kMaxDepth = 0.5f;
// m/s; slower hits do not bounce
constexpr float kMinBounceSpeed = 0.05f;

// The effect of a force of 1 N along an axis on one of the bodies.
struct Push
{
    Vector3 torque;
    Vector3 spin; // rad/s²
};

class ContactSide
{
public:
    // `sign`: 1 for the body that the normal points to, -1 for the other.
    ContactSide(RigidBody& body, const Inertia& inverseInertia, const Vector3& point, float sign, float scale)
        : body_(body), inverseInertia_(inverseInertia), arm_((point - body.Position()) * sign), sign_(sign),
          scale_(scale)
    {
    }

    Push Along(const Vector3& axis) const
    {
        const Vector3 torque = Cross(arm_, axis);
        return {torque, inverseInertia_ * torque};
    }
    // The point's acceleration along a's axis for a force of 1 N along b's. The axes are the same or
    // perpendicular.
    float Response(const Push& a, const Push& b, bool same) const
    {
        return scale_ * ((same ? body_.inverseMass : 0.0f) + Dot(a.spin, b.torque));
    }
    float Speed(const Vector3& axis, const Push& push) const
    {
        return sign_ * Dot(axis, body_.linearVelocity) + Dot(push.torque, body_.angularVelocity);
    }
    // The point's acceleration along the axis without the contact. The current speed counts as if it were
    // gained in one step.
    float Tendency(const Vector3& axis, const Push& push, float stepRate) const
    {
        return sign_ * Dot(axis, body_.force) * body_.inverseMass + Dot(push.spin, body_.torque) +
               stepRate * Speed(axis, push);
    }
    void Apply(const Vector3& force, float stepLength)
    {
        const Vector3 felt = force * scale_;
        body_.force += felt * sign_;
        body_.torque += Cross(arm_, felt);
        if (body_.Has(BodyFlags::SumsImpulses))
            body_.impulseSum += Length(felt) * stepLength;
    }

private:
    RigidBody& body_;
    const Inertia& inverseInertia_;
    Vector3 arm_;
    float sign_;
    float scale_;
};

// The 2 x 2 friction problem: each force is between -limit and limit, and sliding may remain only along an
// axis whose force is at its limit.
struct Friction
{
    float a11, a12, a22; // symmetric, positive definite
    float b1, b2;

    Vector2 Solve(float limit) const
    {
        const float inverse = 1.0f / (a11 * a22 - a12 * a12);
        const Vector2 free{(a22 * b1 - a12 * b2) * inverse, (a11 * b2 - a12 * b1) * inverse};
        if (std::fabs(free.x) <= limit && std::fabs(free.y) <= limit)
            return free;
        for (const float x : {limit, -limit})
        {
            const float y = std::clamp((b2 - a12 * x) / a22, -limit, limit);
            if ((b1 - a11 * x - a12 * y) * x >= 0.0f)
                return {x, y};
        }
        const float y = std::copysign(limit, free.y);
        return {std::clamp((b1 - a12 * y) / a11, -limit, limit), y};
    }
};
} // namespace

void PhysicsWorld::SolveContact(ContactJoint& joint)
{
    const ContactPoint& contact = *joint.contact;
    const auto scaleOf = [&](uint32_t flag) { return joint.flags & flag ? joint.scale : 1.0f; };
    const auto sideOf = [&](RigidBody& body, float sign, uint32_t flag)
    { return ContactSide(body, inverseInertias_[body.islandState], contact.position, sign, scaleOf(flag)); };
    // Without a second body, the second side is never used.
    ContactSide sides[2] = {sideOf(*joint.body1, 1.0f, JointFlags::ScaleBody1),
                            sideOf(joint.body2 ? *joint.body2 : *joint.body1, -1.0f, JointFlags::ScaleBody2)};
    const int count = joint.body2 ? 2 : 1;

    const Vector3& normal = contact.normal;
    Push pushes[2]; // along the normal
    float speed = 0.0f, tendency = 0.0f, a00 = stepRate * kConstraintForceMixing;
    for (int i = 0; i < count; ++i)
    {
        const Push& push = pushes[i] = sides[i].Along(normal);
        speed += sides[i].Speed(normal, push);
        tendency += sides[i].Tendency(normal, push, stepRate);
        a00 += sides[i].Response(push, push, true);
    }
    float wanted = stepRate * kContactErp * std::clamp(contact.depth, 0.0f, kMaxDepth);
    if (joint.flags & JointFlags::Bounce && speed < -kMinBounceSpeed)
        wanted = std::max(wanted, -speed * joint.restitution);
    const float b0 = stepRate * wanted - tendency;
    if (!(b0 > 0.0f))
        return; // the bodies separate by themselves

    float push = b0 / a00;
    Vector3 force = normal * push;
    if (joint.flags & JointFlags::Friction && joint.friction > 0.0f)
    {
        const Plane across = PlaneSpace(normal);
        const float mixing = stepRate * kConstraintForceMixing;
        Friction friction{mixing, 0.0f, mixing, 0.0f, 0.0f};
        float a01 = 0.0f, a02 = 0.0f;
        for (int i = 0; i < count; ++i)
        {
            const Push &n = pushes[i], p = sides[i].Along(across.p), q = sides[i].Along(across.q);
            a01 += sides[i].Response(n, p, false);
            a02 += sides[i].Response(n, q, false);
            friction.a11 += sides[i].Response(p, p, true);
            friction.a12 += sides[i].Response(p, q, false);
            friction.a22 += sides[i].Response(q, q, true);
            friction.b1 -= sides[i].Tendency(across.p, p, stepRate);
            friction.b2 -= sides[i].Tendency(across.q, q, stepRate);
        }
        // The friction problem with the normal force eliminated, since that force responds to friction.
        const float s1 = a01 / a00, s2 = a02 / a00;
        const Friction reduced{friction.a11 - s1 * a01, friction.a12 - s1 * a02, friction.a22 - s2 * a02,
                               friction.b1 - s1 * b0, friction.b2 - s2 * b0};
        const float limit = joint.friction * push;
        Vector2 held = reduced.Solve(limit);
        push -= s1 * held.x + s2 * held.y;
        if (push < 0.0f) // friction alone lifts the body off
        {
            push = 0.0f;
            held = friction.Solve(limit);
        }
        force = normal * push + across.p * held.x + across.q * held.y;
    }
    for (int i = 0; i < count; ++i)
        sides[i].Apply(force, stepLength);
}
