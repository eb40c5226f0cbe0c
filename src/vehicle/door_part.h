#pragma once

#include "physics/hinge_joint.h"
#include "vehicle/car_part.h"

// A loose door is a body on a hinge: it swings, slams shut and can be torn off.
class DoorPart : public CarPart
{
public:
    DoorPart(const PartMount& mount, MeshNode& node, bool isRight, ScriptState& panels,
             const std::deque<SceneNode>& dummies);

    void Step(float stepLength) override;
    void TakeContacts(const ContactArray& contacts) override;
    void ResetPose() override;
    void Lock() override;

private:
    bool HasBodyInWorld() const override { return state != PART_ATTACHED; }
    void PutIntoWorld() override;
    void TakeOutOfWorld() override;
    void Unlock() override;
    void TearOff();
    bool IsShut() const;

    HingeJoint joint_;
    BreakRecord break_;
    float closedTime_ = 0.0f; // s, loose but shut
};
