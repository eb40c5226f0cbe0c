#include "camera/camera_tracker.h"

#include "camera/camera_context.h"
#include "camera/camera_rig.h"
#include "camera/camera_settings.h"
#include "camera/car_camera_tracker.h"
#include "physics/rigid_body.h"
#include "render/camera_node.h"
#include "world/track.h"

#include <algorithm>
#include <cmath>

std::unique_ptr<CameraTracker> MakeTracker(const CameraDefinition& definition)
{
    if (definition.tracker == TrackerKind::Car)
        return std::make_unique<CarCameraTracker>(definition.stiffness.y);
    return std::make_unique<PlainTracker>();
}

void DamageShake::Kick(float strength, const DamageShakeSettings& settings)
{
    if (strength > settings.minInput)
        lift_ = settings.inputScale * (std::min(strength, settings.maxInput) - settings.minInput);
}

void DamageShake::Apply(Matrix4& camera, const DamageShakeSettings& settings) const
{
    const Vector3 place = camera.Translation();
    Matrix4 roll;
    MatrixRotationZ(roll, settings.rollFactor * lift_);
    MatrixMultiplyAffine(camera, roll, camera);
    camera.SetTranslation(place + Vector3{0, settings.verticalFactor * lift_, 0});
}

void DamageShake::Step(const DamageShakeSettings& settings)
{
    speed_ -= settings.springPull * lift_ + settings.springDamping * speed_;
    lift_ += speed_;
}

void PlainTracker::Kick(float strength, const CameraContext& context)
{
    shake_.Kick(strength, context.settings->damageShake);
}

void PlainTracker::Update(float, CameraRig& rig, const CameraContext& context)
{
    if (!rig.GetDefinition().HasOwnOrientation())
    {
        const Vector3 point = rig.GetTarget(context);
        CameraLookAt(rig.position.GetWorldPosition(context), point, rig, context);
    }
    else
    {
        if (context.lookBackChanged)
            context.node->ResetViewHistory();
        context.node->local = MountedCamera(rig, context);
        shake_.Apply(context.node->local, context.settings->damageShake);
        context.node->fieldOfView = rig.GetFov(0.0f);
    }
    shake_.Step(context.settings->damageShake);
}

Matrix4 PlainTracker::MountedCamera(CameraRig& rig, const CameraContext& context) const
{
    Matrix4 camera = rig.position.GetCameraMatrix(context);
    if (context.looksBack)
    {
        Vector3 offset = rig.position.GetLocalOffset(context);
        offset.z = -offset.z;
        camera.SetRow(0, -camera.Row(0));
        camera.SetRow(2, -camera.Row(2));
        camera.SetTranslation(TransformPoint(offset, context.followed->pose));
    }
    // If the car is on its roof, this keeps the camera out of the ground.
    camera[3][1] += 0.3f * std::max(0.0f, -camera[1][1]);
    return camera;
}

void CameraLookAt(const Vector3& position, const Vector3& point, const CameraRig& rig,
                  const CameraContext& context)
{
    CameraNode& node = *context.node;
    if (context.lookBackChanged)
        node.ResetViewHistory();
    Vector3 forward = point - position;
    const float distance = Length(forward);
    // The car's own tracker moves to the other side of the car instead.
    if (context.looksBack && rig.GetDefinition().tracker == TrackerKind::Plain)
        forward = -forward;
    if (LengthSq(forward) < 1e-6f)
        forward.z = 0.001f;
    forward = Normalized(forward);
    Vector3 right = Cross({0, 1, 0}, forward);
    if (LengthSq(right) < 1e-6f)
        right.x = 0.001f;
    right = Normalized(right);
    node.local.SetRow(0, right);
    node.local.SetRow(1, Cross(forward, right));
    node.local.SetRow(2, forward);
    node.local.SetTranslation(position);
    node.fieldOfView = rig.GetFov(std::max(distance, 0.1f));
}

std::optional<float> DistanceToWall(const Track* track, const Vector3& from, const Vector3& direction,
                                    float length)
{
    const float lengthSq = LengthSq(direction);
    if (!track || lengthSq <= 0.0f)
        return std::nullopt;
    const RayQuery query{.maxDistance = length, .surfaces = track->physicsSurfaces.data(), .nearest = true};
    RayHit hit;
    if (!track->collisionMesh.CastRay(query, from, direction * (1.0f / std::sqrt(lengthSq)), &hit,
                                      CollideCameras))
        return std::nullopt;
    return hit.distance;
}

std::optional<float> GroundHeightBelow(const Track* track, const Vector3& point, float length)
{
    const float top = point.y + 0.5f * length;
    const auto depth = DistanceToWall(track, {point.x, top, point.z}, {0, -1, 0}, length);
    return depth ? std::optional(top - *depth) : std::nullopt;
}

void KeepAboveWater(const Track* track, Vector3& position)
{
    if (track && track->hasWater)
        position.y = std::max(position.y, 1.0f);
}

Vector3 GroundHeading(const Matrix4& pose)
{
    const Vector3 ahead{pose[2][0], 0.0f, pose[2][2]};
    if (LengthSq(ahead) > 0.001f)
        return ahead;
    const Vector3 roof{pose[1][0], 0.0f, pose[1][2]};
    return pose[2][1] < 0.0f ? roof : -roof;
}

Matrix4 FlyingPose(const Matrix4& driver)
{
    Matrix4 pose = driver;
    pose.SetRow(1, -driver.Row(2));
    pose.SetRow(2, driver.Row(1));
    return pose;
}

float FollowYaw(float yaw, const Vector3& heading, float kept, float step)
{
    constexpr float kPi = std::numbers::pi_v<float>;
    const float wanted = std::atan2(heading.x, heading.z) + kPi;
    const float difference = std::remainder(wanted - yaw, 2.0f * kPi);
    const float turned = yaw + difference * (1.0f - std::pow(kept, step));
    return turned - 2.0f * kPi * std::floor(turned / (2.0f * kPi));
}

Vector3 TurnedBy(const Vector3& offset, float yaw)
{
    const float c = std::cos(yaw), s = std::sin(yaw);
    return {offset.x * c + offset.z * s, offset.y, offset.z * c - offset.x * s};
}
