#pragma once

#include "camera/camera_tracker.h"

#include <limits>

class RigidBody;
struct GoalBasketballSettings;

// Shows the goal of a stunt from a position of its own. In basketball it follows the driver down, and zooms
// in.
class GoalCamera : public CameraTracker
{
public:
    std::unique_ptr<CameraTracker> Clone() const override { return std::make_unique<GoalCamera>(*this); }
    void Update(float step, CameraRig& rig, const CameraContext& context) override;

    // The rules set this up for the manager's goal camera; a viewport that switches to that one copies it.
    void SetRagdoll(const RigidBody& thrownBody);

    int soccerLocation = -1; // 0 to 3
    Vector3 basePosition;    // for basketball

private:
    float FollowThrow(Vector3& position, const GoalBasketballSettings& settings);

    const RigidBody* thrown_ = nullptr;
    float startHeight_ = 0.0f;
    float smallestDistance_ = std::numeric_limits<float>::max();
    bool dropped_ = false; // below the hoop
    Vector3 lookAt_;
};
