#include "camera/car_camera_tracker.h"

#include "app/race_status.h"
#include "camera/camera_context.h"
#include "camera/camera_rig.h"
#include "camera/camera_settings.h"
#include "physics/rigid_body.h"
#include "render/camera_node.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace
{
constexpr float kWallGap = 1.5f;
constexpr float kEase = 0.02f; // fraction per step

// The third side of a right-angled triangle with this hypotenuse.
float OtherSide(float longest, float side)
{
    return std::sqrt(std::max(0.0f, longest * longest - side * side));
}

// A wall pushes the camera up over the roof. The car must not slip out of the frame there, least of all out
// of the flat viewports of two players: the bonnet stays at its lower edge, and the horizon below its upper
// one.
constexpr Vector3 kBonnet{0, 0.3f, 1.5f}; // from the car's centre

// From the middle of the frame to its upper or lower edge, in radians.
float HalfHeightOfView(const CameraNode& node)
{
    return std::atan(std::tan(node.fieldOfView * 0.5f) / node.aspect);
}

// These heights are in metres above the car's centre.
float HeightOverRoof(const RigidBody& car)
{
    constexpr float kGap = 0.35f;
    return kGap + (car.shape ? car.shape->box.centre.y + car.shape->box.half.y : 0.85f);
}

// For a camera that is `behind` the car.
float HighestWithBonnet(const CameraNode& node, const RigidBody& car, float behind)
{
    constexpr float kSteepest = 1.2f; // radians
    const float angle = std::min(1.5f * HalfHeightOfView(node), kSteepest);
    return std::max(std::tan(angle) * (behind + kBonnet.z), HeightOverRoof(car));
}

// An arc over the roof and the rear, for a camera at this offset. A banked corner raises the rear.
float LowestOutsideCar(const RigidBody& car, const Vector3& offset)
{
    constexpr float kReach = 3.2f, kUpright = 0.5f;
    const Vector3 up = car.pose.Row(1);
    const float raised = up.y > kUpright ? -(up.x * offset.x + up.z * offset.z) / up.y : 0.0f;
    return (HeightOverRoof(car) + raised) * OtherSide(1.0f, std::hypot(offset.x, offset.z) / kReach);
}

// How far away a point may be, `below` the camera, for the view of it to include the bonnet.
float FurthestWithBonnet(const CameraNode& node, const Vector3& eye, const Vector3& ahead, float below,
                         const Matrix4& car)
{
    const Vector3 bonnet = TransformPoint(kBonnet, car) - eye;
    const float pitch =
        std::atan2(-bonnet.y, std::max(Dot(bonnet, ahead), 0.0f)) - 0.85f * HalfHeightOfView(node);
    return pitch > 0.0f ? std::max(0.0f, below) / std::tan(pitch) : std::numeric_limits<float>::max();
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
    groundLift_ = pushed_ = lookAhead_ = 0.0f;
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
    if (!context.looksBack && !isDriver)
        seen = LookOverRoof(position, seen, context);
    CameraLookAt(position, seen, rig, context);
    shake_.Apply(camera, context.settings->damageShake);
    shake_.Step(context.settings->damageShake);
}

// Keeps the rig's distance from the car. A wall brings the camera closer, and then higher. From above the car
// it looks further ahead, or it would only see the ground.
Vector3 CarCameraTracker::KeepDistance(Vector3 offset, float length, const CameraContext& context)
{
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
    const float behind = std::hypot(offset.x, offset.z);
    const float highest =
        std::max(std::min(kHighest * length, HighestWithBonnet(*context.node, *context.target, behind)),
                 groundLift_ + offset.y);
    const float height = std::min(OtherSide(length, behind), highest);
    rise_.Step(height - offset.y, 0.004f, 0.2f);
    // A crash can throw the car at the wall faster than that.
    rise_.value = std::max(rise_.value, LowestOutsideCar(*context.target, offset) - offset.y);
    offset.y += rise_.value;
    pushed_ = length - distance_;
    return offset;
}

// The closer a wall pushes the camera, the further ahead of the car it looks, but not past the bonnet.
Vector3 CarCameraTracker::LookOverRoof(const Vector3& eye, const Vector3& seen, const CameraContext& context)
{
    constexpr float kAhead = 0.85f; // m per m that the camera is too close
    const Vector3 ahead{-std::sin(yaw_), 0, -std::cos(yaw_)};
    const float furthest =
        FurthestWithBonnet(*context.node, eye, ahead, eye.y - seen.y, context.target->pose);
    const float wanted = std::clamp(furthest - Dot(seen - eye, ahead), 0.0f, kAhead * pushed_);
    lookAhead_ += (wanted - lookAhead_) * kEase;
    return seen + ahead * lookAhead_;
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
