#include "camera/podium_camera.h"

#include "camera/camera_context.h"
#include "camera/camera_rig.h"
#include "physics/rigid_body.h"

#include <algorithm>
#include <cmath>
#include <numbers>

void PodiumCamera::Reset(CameraRig&, const CameraContext& context)
{
    const Vector3 ahead = GroundHeading(context.followed->pose);
    yaw_ = std::atan2(-ahead.x, -ahead.z);
    time_ = aside_ = 0.0f;
}

// How far to turn from the intended angle so that no wall is in the way, when the car coasts along one.
float PodiumCamera::FindRoom(const CameraContext& context, const Vector3& offset, float reach) const
{
    constexpr float kStep = 0.35f; // rad
    constexpr int kSteps = 8;      // almost half a turn, each way
    const float nearer = aside_ < 0.0f ? -kStep : kStep;
    for (int i = 0; i <= kSteps; ++i)
        for (const float aside : {nearer * static_cast<float>(i), -nearer * static_cast<float>(i)})
            if (!DistanceToWall(context.track, context.followed->Position(), TurnedBy(offset, aside), reach))
                return aside;
    return aside_;
}

void PodiumCamera::Update(float step, CameraRig& rig, const CameraContext& context)
{
    constexpr float kSwing = 0.8f * std::numbers::pi_v<float>, kSwingSeconds = 5.0f;
    constexpr float kKept = 0.2f;                                 // fraction of the lag after a second
    constexpr Vector3 kBegin{0, 1.9f, 6.5f}, kEnd{0, 0.7f, 5.2f}; // m from the car
    constexpr float kClearance = 0.6f;                            // m, from the ground and from walls
    constexpr float kNearest = 3.5f;                              // m, to stay outside the car
    constexpr float kGivesWay = 4.0f;                             // fraction per second

    time_ += step;
    const float way = std::min(time_ / kSwingSeconds, 1.0f), eased = way * way * (3.0f - 2.0f * way);
    const Vector3 car = context.followed->Position();
    yaw_ = FollowYaw(yaw_, GroundHeading(context.followed->pose), kKept, step);

    Vector3 offset = TurnedBy(kBegin + (kEnd - kBegin) * eased, yaw_ + kSwing * eased);
    const float length = Length(offset);
    aside_ += (FindRoom(context, offset, length + kClearance) - aside_) * std::min(kGivesWay * step, 1.0f);
    offset = TurnedBy(offset, aside_);
    if (const auto wall = DistanceToWall(context.track, car, offset, length + kClearance))
        offset = offset * (std::max(*wall - kClearance, 0.0f) / length);
    // Where a wall leaves no room beside the car, the camera rises above it.
    offset.y += std::max(kNearest - Length(offset), 0.0f);
    Vector3 eye = car + offset;
    if (const auto ground = GroundHeightBelow(context.track, eye, 4.0f))
        eye.y = std::max(eye.y, *ground + kClearance);
    KeepAboveWater(context.track, eye);
    CameraLookAt(eye, rig.GetTarget(context), rig, context);
}
