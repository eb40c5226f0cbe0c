#include "camera/ragdoll_tracker.h"

#include "camera/camera_context.h"
#include "camera/camera_rig.h"
#include "core/mersenne_twister.h"
#include "physics/rigid_body.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace
{
constexpr float kPi = std::numbers::pi_v<float>;
constexpr float kSwingTime = 0.7f;                           // s
constexpr float kLowClearance = 1.4f, kHighClearance = 1.7f; // m above the ground

// The two styles alternate from one thrown driver to the next.
bool nextSwings = false;

// Moves from the car to the driver once the swing is over.
Vector3 Between(const Vector3& car, const Vector3& driver, float time, float duration)
{
    const float way = std::clamp((time - kSwingTime) / duration, 0.0f, 1.0f);
    return car + (driver - car) * std::sin(way * kPi * 0.5f);
}
} // namespace

void RagdollTracker::Reset(CameraRig& rig, const CameraContext& context)
{
    if (!context.car)
        return;
    // Inactive cameras follow the driver too, but must not use up a turn.
    if (context.active)
        nextSwings = !nextSwings;
    swings_ = nextSwings;
    const bool fromLeft = (EffectsRandom().Draw() & 15) < 8;
    const float start = (0.5f + 0.5f * EffectsRandom().UnitFloat()) * kPi * 0.5f;
    swingStart_ = fromLeft ? kPi - start : kPi + start;
    swingEnd_ = fromLeft ? 0.0f : 2.0f * kPi;
    if (context.node)
    {
        const Vector3 ahead = context.car->pose.Row(2);
        yaw_ = std::atan2(ahead.x, ahead.z) + kPi;
        height_ = rig.position.GetLocalOffset(context).y;
    }
    time_ = 0.0f;
}

void RagdollTracker::Update(float step, CameraRig& rig, const CameraContext& context)
{
    time_ += step;
    const View view = swings_ ? SwingToDriver(context) : FlyBehindDriver(rig, context);
    yaw_ = FollowYaw(yaw_, view.heading, swings_ ? 0.1f : 0.6f, step);

    Vector3 offset = rig.position.GetLocalOffset(context);
    offset = TurnedBy({-offset.x, offset.y, -offset.z}, view.swing + yaw_);
    FollowHeight(offset.y, view.base.y, GroundHeightBelow(context.track, view.base + offset, 2.0f), step);
    offset.y = height_;

    Vector3 position = view.base + offset;
    KeepAboveWater(context.track, position);
    CameraLookAt(position, view.lookAt, rig, context);
}

RagdollTracker::View RagdollTracker::SwingToDriver(const CameraContext& context) const
{
    const Vector3 car = context.car->Position(), driver = context.driver->Position();
    const float swung = std::min(time_ / kSwingTime, 1.0f);
    const Vector3 way{driver.x - car.x, 0.0f, driver.z - car.z};
    return {.base = Between(car, driver, time_, 0.5f),
            .lookAt = Between(car, driver, time_, 0.3f),
            .heading = LengthSq(way) > 1.0f ? way : GroundHeading(context.car->pose),
            .swing = swingStart_ + (swingEnd_ - swingStart_) * swung * swung};
}

RagdollTracker::View RagdollTracker::FlyBehindDriver(const CameraRig& rig, const CameraContext& context) const
{
    return {.base = context.target->Position(),
            .lookAt = rig.GetTarget(context),
            .heading = GroundHeading(FlyingPose(context.target->pose))};
}

// Sinks slowly, but rises quickly when the ground comes close.
void RagdollTracker::FollowHeight(float wanted, float base, std::optional<float> ground, float step)
{
    constexpr float kKept = 0.2f; // fraction that remains after a second
    if (!ground)
        return;
    // 0 at the low clearance, 1 at the high one
    const auto clearance = [&](float height)
    {
        return std::clamp((base + height - *ground - kLowClearance) / (kHighClearance - kLowClearance), 0.0f,
                          1.0f);
    };
    wanted = std::lerp(*ground + kLowClearance - base, wanted, clearance(wanted));

    const float ease = 1.0f - std::pow(kKept, step), move = (wanted - height_) * ease;
    height_ += move > 0.0f ? (wanted - height_) * std::lerp(1.0f, ease, clearance(height_ + move)) : move;
}
