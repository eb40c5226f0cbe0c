#pragma once

#include "physics/joint.h"

// A point where two bodies, or a body and the track, touch in this step.
struct ContactPoint
{
    Vector3 position{};
    Vector3 normal{};    // unit, from body 2 or the track towards body 1
    Vector3 velocity1{}; // of body 1 at the point
    Vector3 velocity2{}; // of body 2 at the point; against the track, the point in the frame of body 1's box
    float depth = 0.0f;
    int surface = 0; // against the track
};

class ContactJoint final : public Joint
{
public:
    ContactJoint() : Joint(JointType::Contact) {}
    ~ContactJoint() override { body1 = body2 = nullptr; } // lives for one step, so no body lists it

    // `gone` is one of the two bodies. The other one then touches the static world instead.
    void TurnToWorld(const RigidBody& gone);

    ContactPoint* contact = nullptr;
    float restitution = 0.0f;
    float friction = 0.0f;
    float scale = 1.0f; // share of the contact felt by the body with a Scale flag
};
