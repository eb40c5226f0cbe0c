/*
 * Links joints to their bodies and builds the solver row for a rotation's stop or motor. Attaching
 * enters one node in each body's lists, and detaching takes them out again. For a rotation,
 * TestLimit must run before AddRow, which reads the state and error it stores.
 */
#include "physics/joint.h"

#include "physics/joint_maths.h"
#include "physics/rigid_body.h"

#include <algorithm>

Joint::~Joint()
{
    Detach();
}

void Joint::Attach(RigidBody& first, RigidBody* second)
{
    Detach();
    body1 = node2.other = &first;
    body2 = node1.other = second;
    first.AttachJoint(node1);
    if (second)
        second->AttachJoint(node2);
    flags |= JointFlags::Enabled;
}

void Joint::Detach()
{
    if (body1)
        body1->DetachJoint(node1);
    if (body2)
        body2->DetachJoint(node2);
    body1 = body2 = node1.other = node2.other = nullptr;
}

// The dying body's lists are left alone. The surviving body keeps its node and its pointer here,
// so a later Detach can still remove that node.
void Joint::Forget(const RigidBody& body)
{
    // It holds nothing without one of its bodies.
    flags &= ~JointFlags::Enabled;
    if (body1 == &body)
        body1 = node2.other = nullptr;
    if (body2 == &body)
        body2 = node1.other = nullptr;
}

void JointAnchor::Set(const Joint& joint, const Vector3& worldPoint)
{
    if (!joint.body1)
        return;
    anchor1 = ToBody(worldPoint - joint.body1->Position(), joint.body1);
    anchor2 = joint.body2 ? ToBody(worldPoint - joint.body2->Position(), joint.body2) : worldPoint;
}

bool JointLimitMotor::TestLimit(float angle)
{
    limitState = angle <= loStop ? 1 : angle >= hiStop ? 2 : 0;
    // Below loStop the error is negative, above hiStop positive. Inside the stops it keeps its old
    // value, which AddRow does not read.
    if (limitState != 0)
        limitError = angle - (limitState == 1 ? loStop : hiStop);
    return limitState != 0;
}

bool JointLimitMotor::AddRow(const Vector3& axis, JointInfo2& info, int row, Joint& joint) const
{
    const bool powered = maxForce > 0.0f;
    const bool limited = limitState != 0;
    if (!powered && !limited)
        return false;

    info.j1[row].angular = axis;
    if (joint.body2)
        info.j2[row].angular = -axis;

    if (powered && !limited)
    {
        info.cfm[row] = cfm;
        info.c[row] = velocity;
        info.lo[row] = -maxForce;
        info.hi[row] = maxForce;
        return true;
    }
    // The stop uses the row, so the motor is applied as a plain torque.
    if (powered && loStop != hiStop)
    {
        const bool leavesStop = (limitState == 1 && velocity > 0.0f) || (limitState == 2 && velocity < 0.0f);
        const float torque = (velocity > 0.0f ? maxForce : -maxForce) * (leavesStop ? fudge : 1.0f);
        joint.body1->torque += axis * torque;
        if (joint.body2)
            joint.body2->torque -= axis * torque;
    }

    // With stopErp 0.1, 60 steps per second and an angle 0.1 rad below loStop, c is -0.1 * 60 *
    // -0.1 = 0.6 rad/s, back towards the range.
    info.c[row] = -stopErp * info.stepRate * limitError;
    info.cfm[row] = stopCfm;
    // A stop may push but not pull. If both stops are equal the angle is locked, so the caller's
    // bounds stay in both directions.
    if (loStop != hiStop)
        (limitState == 1 ? info.lo : info.hi)[row] = 0.0f;

    if (loBounce > 0.0f)
    {
        const float speed = Dot(axis, joint.body1->angularVelocity) -
                            (joint.body2 ? Dot(axis, joint.body2->angularVelocity) : 0.0f);
        // Hitting loStop at -2 rad/s with loBounce 0.5 asks for 1 rad/s back, unless the
        // correction above is already faster.
        if (limitState == 1 && speed < 0.0f)
            info.c[row] = std::max(info.c[row], -loBounce * speed);
        else if (limitState == 2 && speed > 0.0f)
            info.c[row] = std::min(info.c[row], -hiBounce * speed);
    }
    return true;
}
