#pragma once

#include "camera/camera_tracker.h"

// Shows a car coasting after a podium finish: swings around it from back to front.
class PodiumCamera : public CameraTracker
{
public:
    std::unique_ptr<CameraTracker> Clone() const override { return std::make_unique<PodiumCamera>(*this); }
    void Update(float step, CameraRig& rig, const CameraContext& context) override;
    void Reset(CameraRig& rig, const CameraContext& context) override;

private:
    float FindRoom(const CameraContext& context, const Vector3& offset, float reach) const;

    float time_ = 0.0f;  // s
    float yaw_ = 0.0f;   // behind the car
    float aside_ = 0.0f; // rad, to avoid walls
};
