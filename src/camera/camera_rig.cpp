#include "camera/camera_rig.h"

#include "camera/camera_context.h"
#include "core/units.h"
#include "physics/rigid_body.h"
#include "render/camera_node.h"

#include <cmath>

CameraRig::CameraRig(std::shared_ptr<const CameraDefinition> definition)
    : position(*definition), ownCar(definition->ownCar), definition_(std::move(definition)),
      animation_(*definition_), tracker_(MakeTracker(*definition_))
{
}

CameraRig::CameraRig(const CameraRig& other)
    : position(other.position), fixedKey(other.fixedKey), ownCar(other.ownCar), speedZoom(other.speedZoom),
      definition_(other.definition_), animation_(other.animation_), tracker_(other.tracker_->Clone()),
      key_(other.key_)
{
}

void CameraRig::Init(const CameraContext& context)
{
    tracker_->Reset(*this, context);
    steps_ = 0;
    if (context.node)
        context.node->velocity = {};
}

void CameraRig::Update(float step, const CameraContext& context)
{
    constexpr int kStepsToGatherSpeed = 4;
    CameraNode& node = *context.node;
    const Vector3 before = node.local.Translation();
    animation_.Update(step);
    DistributeKey(context);

    position.continuous = animation_.IsContinuous() && steps_ >= kStepsToGatherSpeed;
    position.stepTime = step;
    tracker_->Update(step, *this, context);
    position.continuous = false;
    position.stepTime = 0.0f;

    // Nothing is close to a long lens, so the near plane can be further away.
    node.nearDistance = definition_->zoom == VirtualDistanceZoom ? 3.0f : definition_->nearClipping;
    node.farDistance = definition_->farClipping;
    // The jump from the last camera's position is a cut, not motion.
    const bool isFirst = steps_++ == 0;
    node.velocity = isFirst ? Vector3{} : (node.local.Translation() - before) * (1.0f / step);
    if (isFirst)
        node.ResetViewHistory();
}

void CameraRig::RestartAnimation()
{
    fixedKey.reset();
    animation_.Reset();
    position.ResetSmoothing();
}

void CameraRig::Kick(float strength, const CameraContext& context)
{
    constexpr int kQuietSteps = 10;
    if (steps_ >= kQuietSteps)
        tracker_->Kick(strength, context);
}

void CameraRig::DistributeKey(const CameraContext& context)
{
    key_ = fixedKey ? CameraKey{*fixedKey, 0.0f} : animation_.GetFrame(context);
    position.key = key_;
}

Vector3 CameraRig::GetTarget(const CameraContext& context) const
{
    const Vector3 target =
        definition_->Interpolate(key_, [](const CameraKeyFrame& frame) { return frame.target; });
    return definition_->target == BodyOffsetTarget ? TransformPoint(target, context.target->pose) : target;
}

float CameraRig::GetFov(float distance) const
{
    const bool keepsSize = definition_->zoom == VirtualDistanceZoom && distance > 0.0f;
    return definition_->Interpolate(
        key_,
        [&](const CameraKeyFrame& frame)
        {
            const float fov = frame.fov * kDegree;
            return keepsSize ? std::atan(std::tan(fov * 0.5f) * frame.virtualDistance / distance) : fov;
        });
}
