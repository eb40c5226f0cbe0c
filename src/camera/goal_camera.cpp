#include "camera/goal_camera.h"

#include "app/race_status.h"
#include "camera/camera_context.h"
#include "camera/camera_rig.h"
#include "camera/camera_settings.h"
#include "physics/rigid_body.h"
#include "render/camera_node.h"

#include <algorithm>
#include <numbers>

namespace
{
constexpr float kHoopHeight = 62.0f; // m, in world space

// For stunts whose goal and camera are fixed.
struct FixedView
{
    int stunt;
    Vector3 GoalTargetSettings::*target;
    Vector3 GoalLocationSettings::*location;
};

const FixedView kFixedViews[] = {
    {STUNT_CURLING, &GoalTargetSettings::curling, &GoalLocationSettings::curling},
    {STUNT_HIGHJUMP, &GoalTargetSettings::highJump, &GoalLocationSettings::highJump},
    {STUNT_DARTS, &GoalTargetSettings::darts, &GoalLocationSettings::darts},
    {STUNT_STUMPJACK, &GoalTargetSettings::stumpjack, &GoalLocationSettings::stumpjack},
    {STUNT_FIELDGOAL, &GoalTargetSettings::fieldGoal, &GoalLocationSettings::fieldGoal},
    {STUNT_BOWLING, &GoalTargetSettings::bowling, &GoalLocationSettings::bowling},
};
} // namespace

void GoalCamera::SetRagdoll(const RigidBody& thrownBody)
{
    thrown_ = &thrownBody;
    lookAt_ = thrownBody.Position();
    startHeight_ = lookAt_.y;
    smallestDistance_ = std::numeric_limits<float>::max();
    dropped_ = false;
}

void GoalCamera::Update(float, CameraRig& rig, const CameraContext& context)
{
    const CameraSettings& settings = *context.settings;
    const int stunt = GetRaceStatus().stuntType;
    Vector3 position = context.target->Position();
    float fieldOfView = context.node->fieldOfView;

    const auto fixed = std::ranges::find(kFixedViews, stunt, &FixedView::stunt);
    if (fixed != std::end(kFixedViews))
    {
        position = settings.goalLocations.*fixed->location;
        lookAt_ = settings.goalTargets.*fixed->target;
    }
    else if (stunt == STUNT_SOCCER)
    {
        const GoalLocationSettings& places = settings.goalLocations;
        const Vector3 locations[] = {places.soccer0, places.soccer1, places.soccer2, places.soccer3};
        if (soccerLocation >= 0 && soccerLocation < 4)
            position = locations[soccerLocation];
        lookAt_ = settings.goalTargets.soccer;
    }
    else if (stunt == STUNT_BASKETBALL && thrown_)
        fieldOfView = FollowThrow(position, settings.basketball);

    KeepAboveWater(context.track, position);
    CameraLookAt(position, lookAt_, rig, context);
    context.node->fieldOfView = fieldOfView;
}

// Returns the field of view. It narrows as the driver comes closer, and never widens again.
float GoalCamera::FollowThrow(Vector3& position, const GoalBasketballSettings& settings)
{
    constexpr float kPi = std::numbers::pi_v<float>;
    const Vector3 driver = thrown_->Position();
    dropped_ = dropped_ || driver.y < kHoopHeight + 1.0f;
    if (!dropped_)
        lookAt_ = driver;
    position = {basePosition.x, kHoopHeight + 2.0f, basePosition.z};
    const float fall = (lookAt_.y - kHoopHeight) / std::max(startHeight_ - kHoopHeight, 0.01f);
    const float size =
        std::max(settings.heightOffset + fall * (1.0f - settings.heightOffset), settings.heightOffset);
    smallestDistance_ = std::min(smallestDistance_, std::max(Length(position - lookAt_), 1.0f));
    return std::clamp(settings.fovScale / (size * smallestDistance_), 0.15f * kPi, 0.75f * kPi);
}
