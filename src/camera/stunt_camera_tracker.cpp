#include "camera/stunt_camera_tracker.h"

#include "camera/camera_context.h"
#include "camera/camera_rig.h"
#include "camera/camera_settings.h"
#include "physics/rigid_body.h"
#include "render/camera_node.h"

#include <algorithm>
#include <cmath>
#include <numbers>

void StuntCameraTracker::Update(float, CameraRig& rig, const CameraContext& context)
{
    constexpr float kPi = std::numbers::pi_v<float>;
    constexpr float kClearance = 2.0f, kProbe = 20.0f; // m
    const StuntCameraSettings& settings = context.settings->stunt;
    const Vector3 driver = context.target->Position();

    const float range = std::max(settings.maxTiltHeight - settings.minTiltHeight, 0.0f);
    const float height = driver.y - settings.minTiltHeight;
    const float risen = height <= 0.0f ? 0.0f : height >= range ? 1.0f : height / range;
    const float tilt = (0.5f - 0.5f * std::cos(risen * kPi)) * settings.maxTiltAngle * kPi;

    const Vector3 along = context.heading * (settings.distance * std::cos(tilt));
    Vector3 position = driver - along;
    position.y += settings.distance * std::sin(tilt);
    lift_ *= 0.99f;
    if (const auto ground = GroundHeightBelow(context.track, position, kProbe))
        if (position.y <= *ground + kClearance)
            lift_ = *ground + kClearance - position.y;
    position.y += lift_;
    KeepAboveWater(context.track, position);

    // Keeps the field of view from the launch.
    const float fieldOfView = context.node->fieldOfView;
    CameraLookAt(position, driver, rig, context);
    context.node->fieldOfView = fieldOfView;
}
