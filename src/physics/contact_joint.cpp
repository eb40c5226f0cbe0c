#include "physics/contact_joint.h"

#include "physics/rigid_body.h"

void ContactJoint::TurnToWorld(const RigidBody& gone)
{
    if (body1 == &gone)
    {
        body1 = body2;
        contact->normal = -contact->normal;
        contact->velocity1 = contact->velocity2;
    }
    body2 = node1.other = node2.other = nullptr;
    // Against the world, the body feels the whole contact.
    flags &= ~(JointFlags::ScaleBody1 | JointFlags::ScaleBody2);
}
