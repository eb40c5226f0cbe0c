#include "camera/car_camera_tracker.h"

#include "app/race_status.h"
#include "camera/camera_context.h"
#include "camera/camera_rig.h"
#include "camera/camera_settings.h"
#include "physics/rigid_body.h"
#include "render/camera_node.h"

#include <algorithm>
#include <cmath>

namespace
{
constexpr float kWallGap = 1.5f;

// The third side of a right-angled triangle with this hypotenuse.
float OtherSide(float longest, float side)
{
    return std::sqrt(std::max(0.0f, longest * longest - side * side));
}
} // namespace

std::unique_ptr<CameraTracker> CarCameraTracker::Clone() const
{
    auto clone = std::make_unique<CarCameraTracker>(kept_);
    clone->yaw_ = yaw_;
    return clone;
}

void CarCameraTracker::Reset(CameraRig& rig, const CameraContext& context)
{
    if (!context.followed || !context.target)
        return;
    const Vector3 ahead = context.target->pose.Row(2);
    if (context.node)
        yaw_ = std::atan2(ahead.x, ahead.z) + std::numbers::pi_v<float>;
    sway_ = rise_ = {};
    groundLift_ = pushed_ = 0.0f;
    shake_ = {};
    distance_ = Length(rig.position.GetLocalOffset(context));
}

void CarCameraTracker::Kick(float strength, const CameraContext& context)
{
    if (!context.isDriverOut)
        shake_.Kick(strength, context.settings->damageShake);
}

void CarCameraTracker::Update(float step, CameraRig& rig, const CameraContext& context)
{
    const CarTrackerSettings& settings = context.settings->carTracker;
    const RigidBody& target = *context.target;
    const bool isDriver = &target == context.driver;
    yaw_ = FollowYaw(yaw_, GroundHeading(isDriver ? FlyingPose(target.pose) : target.pose),
                     isDriver ? 0.6f : kept_, step);

    Vector3 offset = rig.position.GetLocalOffset(context);
    const float length = Length(offset);
    sway_.Step(std::clamp(settings.velocityScale * target.linearVelocity.y, settings.velocityMin,
                          settings.velocityMax),
               settings.springPull, settings.springDamping);
    if (!context.looksBack)
    {
        const float pitch = sway_.value * settings.rotateFactor;
        const float c = std::cos(pitch), s = std::sin(pitch);
        offset = {-offset.x, offset.y * c + offset.z * s, offset.y * s - offset.z * c};
    }
    offset = TurnedBy(offset, yaw_);
    offset = GetRaceStatus().rules == GR_STUNT ? AvoidWalls(offset, length, context)
                                               : KeepDistance(offset, length, context);

    Vector3 position = target.Position() + offset;
    KeepAboveWater(context.track, position);
    Matrix4& camera = context.node->local;
    Vector3 seen = rig.GetTarget(context) + sway_.value * camera.Row(1);
    constexpr float kAhead = 0.85f; // m per m that the camera is too close
    if (!context.looksBack && !isDriver)
        seen -= Vector3{std::sin(yaw_), 0, std::cos(yaw_)} * (kAhead * pushed_);
    CameraLookAt(position, seen, rig, context);
    shake_.Apply(camera, context.settings->damageShake);
    shake_.Step(context.settings->damageShake);
}

// Keeps the rig's distance from the car. A wall brings the camera closer, and then higher. From above the car
// it looks further ahead, or it would only see the ground.
Vector3 CarCameraTracker::KeepDistance(Vector3 offset, float length, const CameraContext& context)
{
    constexpr float kEase = 0.02f; // fraction per step
    const Vector3 base = context.target->Position();
    distance_ += (length - distance_) * kEase;
    groundLift_ *= 1.0f - kEase;
    const auto ground = GroundHeightBelow(context.track, base + offset, 2.0f);
    if (ground && base.y <= *ground)
        groundLift_ += (*ground - base.y - groundLift_) * kEase;

    const float wide = std::hypot(offset.x, offset.z);
    const float scale = wide > 0.0f ? OtherSide(length, groundLift_ + offset.y) / wide : 0.0f;
    offset = {offset.x * scale, groundLift_ + offset.y, offset.z * scale};
    const float reach = Length(offset);
    if (reach <= 0.0f)
        return offset;
    if (const auto wall = DistanceToWall(context.track, base, offset, reach + kWallGap))
        distance_ = std::max(*wall - kWallGap, 0.05f);
    distance_ = std::min(distance_, length);
    offset *= distance_ / reach;

    constexpr float kHighest = 0.36f; // of the full distance
    const float highest = std::max(kHighest * length, groundLift_ + offset.y);
    const float height = std::min(OtherSide(length, std::hypot(offset.x, offset.z)), highest);
    rise_.Step(height - offset.y, 0.004f, 0.2f);
    offset.y += rise_.value;
    pushed_ += (length - distance_ - pushed_) * kEase;
    return offset;
}

// Swings up around a point above the car until the wall is out of the way.
Vector3 CarCameraTracker::AvoidWalls(const Vector3& offset, float length, const CameraContext& context) const
{
    const Vector3 raised{0, length, 0}, way = offset - raised;
    const auto wall =
        DistanceToWall(context.track, context.target->Position() + raised, way, Length(way) + kWallGap);
    if (!wall)
        return offset;
    return Normalized(Normalized(way) * (*wall - kWallGap) + raised) * length;
}
