/*
 * Turns the joints of an island into forces and then moves its bodies. SolveIsland needs
 * islandBodies_ and islandJoints_ filled; it stores each body's index in islandState, which leads
 * from a joint's body to its entry in inverseInertias_. SolveJoint builds a small linear
 * complementarity problem from the joint's rows, with BodyRows adding each body's share, and
 * solves it for one force per row. The results go into the bodies' force and torque, which
 * Integrate applies at the end.
 */
#include "physics/physics_world.h"

#include "physics/lcp.h"

#include <algorithm>
#include <optional>

// The joints of an island are solved one after another rather than together, each exactly and each seeing the
// forces of those before it. The cost is therefore linear in their number, and their order affects how a
// crash feels.

namespace
{
// One body's part of a joint's rows.
class BodyRows
{
public:
    BodyRows(const JacobianRow* rows, int count, RigidBody& body, const Inertia& inverseInertia)
        : rows_(rows), count_(count), body_(body), inverseInertia_(inverseInertia)
    {
    }

    // Adds J M^-1 J' to A, and to b the motion that the body has without the joint.
    void AddTo(LcpProblem& lcp, float stepRate) const
    {
        // The acceleration without the joint, plus the velocity as an acceleration over one step.
        // A 2 kg body at 1 m/s, pushed back with 20 N at 100 steps per second, has -10 + 100 = 90.
        // A row along its motion that is to stop it then needs -180 N: together, -200 N for 0.01 s
        // take away exactly 1 m/s.
        const Vector3 linear = body_.force * body_.inverseMass + body_.linearVelocity * stepRate;
        const Vector3 angular = inverseInertia_ * body_.torque + body_.angularVelocity * stepRate;
        for (int i = 0; i < count_; ++i)
        {
            const Vector3 weightedLinear = rows_[i].linear * body_.inverseMass;
            const Vector3 weightedAngular = inverseInertia_ * rows_[i].angular;
            // Fills only the upper triangle, which SolveJoint mirrors once both bodies have been
            // added.
            for (int j = i; j < count_; ++j)
                lcp.a[i][j] += Dot(weightedLinear, rows_[j].linear) + Dot(weightedAngular, rows_[j].angular);
            lcp.b[i] -= Dot(rows_[i].linear, linear) + Dot(rows_[i].angular, angular);
        }
    }

    JacobianRow Apply(const float* x, float stepLength)
    {
        JacobianRow total;
        for (int i = 0; i < count_; ++i)
        {
            total.linear += rows_[i].linear * x[i];
            total.angular += rows_[i].angular * x[i];
        }
        body_.force += total.linear;
        body_.torque += total.angular;
        // Sums lengths, so opposite forces do not cancel: 300 N for 0.01 s adds 3 N s, whatever
        // the direction.
        if (body_.Has(BodyFlags::SumsImpulses))
            body_.impulseSum += Length(total.linear) * stepLength;
        return total;
    }

private:
    const JacobianRow* rows_;
    int count_;
    RigidBody& body_;
    const Inertia& inverseInertia_;
};

bool Exceeds(const BreakRecord& record, const JacobianRow& force)
{
    return (record.flags & BreakRecord::TestForce &&
            LengthSq(force.linear) > record.maxForce * record.maxForce) ||
           (record.flags & BreakRecord::TestTorque &&
            LengthSq(force.angular) > record.maxTorque * record.maxTorque);
}

// The force that broke the joint still applies in this step.
void Break(Joint& joint)
{
    // The caller must have made sure that there is a record.
    BreakRecord& record = *joint.breakRecord;
    record.flags |= BreakRecord::Broken;
    joint.flags &= ~JointFlags::Enabled;
    if (record.flags & BreakRecord::TrackCollisionWhenBroken)
        for (RigidBody* body : {joint.body1, joint.body2})
            if (body)
                body->flags |= BodyFlags::TrackCollision;
    if (record.flags & BreakRecord::DetachWhenBroken)
        joint.Detach();
}
} // namespace

void PhysicsWorld::SolveIsland()
{
    inverseInertias_.resize(islandBodies_.size());
    for (size_t i = 0; i < islandBodies_.size(); ++i)
    {
        RigidBody& body = *islandBodies_[i];
        body.islandState = static_cast<int>(i);
        inverseInertias_[i] = InverseWorldInertia(body);
        // Has to precede the joints, which take the body's torque into account when they find
        // their forces.
        body.torque -= GyroscopicTorque(body);
    }
    // Contacts are solved without a look at their Enabled flag.
    for (Joint* joint : islandJoints_)
        if (joint->type == JointType::Contact)
            SolveContact(static_cast<ContactJoint&>(*joint));
        else if (joint->IsEnabled())
            SolveJoint(*joint);
    // Waits for all joints, because Integrate clears the forces and changes the velocities that
    // the joints' equations are built from.
    for (size_t i = 0; i < islandBodies_.size(); ++i)
    {
        islandBodies_[i]->Integrate(stepLength, inverseInertias_[i]);
        // Replaces the index, which has a meaning only while this island is being solved.
        islandBodies_[i]->islandState = 1;
    }
}

void PhysicsWorld::SolveJoint(Joint& joint)
{
    const JointInfo1 size = joint.GetInfo1();
    JointInfo2 info;
    info.stepRate = stepRate;
    info.erp = kContactErp;
    // Defaults have to be in place before GetInfo2, so that the joint can replace them.
    std::fill_n(info.c, size.rows, 0.0f);
    std::fill_n(info.cfm, size.rows, kConstraintForceMixing);
    std::fill_n(info.lo, size.rows, -kUnbounded);
    std::fill_n(info.hi, size.rows, kUnbounded);
    std::fill_n(info.findex, size.rows, -1); // no joint of the game needs it
    joint.GetInfo2(info);

    // body1 must not be null. A null body2 stands for the static world, which adds nothing to the
    // equations.
    BodyRows first(info.j1, size.rows, *joint.body1, inverseInertias_[joint.body1->islandState]);
    std::optional<BodyRows> second;
    if (joint.body2)
        second.emplace(info.j2, size.rows, *joint.body2, inverseInertias_[joint.body2->islandState]);

    LcpProblem lcp;
    lcp.rows = size.rows;
    lcp.unbounded = size.unbounded;
    for (int i = 0; i < size.rows; ++i)
    {
        std::fill_n(lcp.a[i], size.rows, 0.0f);
        // Softens the joint a little and keeps the matrix solvable when rows depend on each other.
        // At 100 steps per second the default adds 0.001 to the diagonal.
        lcp.a[i][i] = stepRate * info.cfm[i];
        lcp.b[i] = stepRate * info.c[i];
        lcp.lo[i] = info.lo[i];
        lcp.hi[i] = info.hi[i];
        lcp.findex[i] = info.findex[i];
    }
    first.AddTo(lcp, stepRate);
    if (second)
        second->AddTo(lcp, stepRate);
    for (int i = 0; i < size.rows; ++i)
        for (int j = 0; j < i; ++j)
            lcp.a[i][j] = lcp.a[j][i];

    float x[kMaxLcpRows];
    DantzigLcp(lcp, x);

    // Both bodies get the same x, each through its own rows. Without a second body force2 stays
    // zero, which exceeds no limit.
    const JacobianRow force1 = first.Apply(x, stepLength);
    const JacobianRow force2 = second ? second->Apply(x, stepLength) : JacobianRow{};
    if (joint.breakRecord && (Exceeds(*joint.breakRecord, force1) || Exceeds(*joint.breakRecord, force2)))
        Break(joint);
}
