#include "camera/stunt_camera_tracker.h"

#include "camera/camera_context.h"
#include "camera/camera_rig.h"
#include "camera/camera_settings.h"
#include "physics/rigid_body.h"
#include "render/camera_node.h"

#include <algorithm>
#include <cmath>
#include <numbers>

// A driver who fell into a pit lies below the ground that the camera is over, and the edge of the pit would
// hide them. The camera then moves closer and looks down. Returns the share of the distance behind the driver
// that remains.
static float ShareInSight(const Track* track, const Vector3& driver, const Vector3& along, float height)
{
    constexpr float kAboveDriver = 0.3f; // m, so that the ground they lie on hides nothing
    constexpr float kStep = 0.1f;
    float share = 1.0f;
    for (; share > kStep; share -= kStep)
    {
        const Vector3 eye = driver - along * share + Vector3{0, height, 0};
        const Vector3 view = driver + Vector3{0, kAboveDriver, 0} - eye;
        if (!DistanceToWall(track, eye, view, Length(view)))
            break;
    }
    return share;
}

void StuntCameraTracker::Update(float step, CameraRig& rig, const CameraContext& context)
{
    constexpr float kPi = std::numbers::pi_v<float>;
    constexpr float kClearance = 2.0f, kProbe = 20.0f; // m
    constexpr float kGivesWay = 4.0f;                  // fraction per second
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
    const auto ground = GroundHeightBelow(context.track, position, kProbe);
    if (ground && position.y <= *ground + kClearance)
        lift_ = *ground + kClearance - position.y;
    position.y += lift_;
    const bool isDriverBelow = ground && driver.y < *ground;
    const float share =
        isDriverBelow ? ShareInSight(context.track, driver, along, position.y - driver.y) : 1.0f;
    share_ += (share - share_) * std::min(kGivesWay * step, 1.0f);
    position += along * (1.0f - share_);
    KeepAboveWater(context.track, position);

    // Keeps the field of view from the launch.
    const float fieldOfView = context.node->fieldOfView;
    CameraLookAt(position, driver, rig, context);
    context.node->fieldOfView = fieldOfView;
}
