#pragma once

#include "camera/camera_tracker.h"

// Follows a driver who was thrown out. Two styles alternate: a swing around the car that moves on to the
// driver, and a flight behind the driver.
class RagdollTracker : public CameraTracker
{
public:
    std::unique_ptr<CameraTracker> Clone() const override { return std::make_unique<RagdollTracker>(*this); }
    void Update(float step, CameraRig& rig, const CameraContext& context) override;
    void Reset(CameraRig& rig, const CameraContext& context) override;

private:
    struct View
    {
        Vector3 base, lookAt, heading;
        float swing = 0.0f;
    };

    View SwingToDriver(const CameraContext& context) const;
    View FlyBehindDriver(const CameraRig& rig, const CameraContext& context) const;
    void FollowHeight(float wanted, float base, std::optional<float> ground, float step);

    bool swings_ = false;
    float time_ = 0.0f; // s since the driver was thrown out
    float yaw_ = 0.0f, height_ = 0.0f;
    float swingStart_ = 0.0f, swingEnd_ = 0.0f; // rad
};
