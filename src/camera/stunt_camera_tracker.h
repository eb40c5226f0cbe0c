#pragma once

#include "camera/camera_tracker.h"

// Flies behind a driver who was launched at a goal, and rises above them the higher they fly.
class StuntCameraTracker : public CameraTracker
{
public:
    std::unique_ptr<CameraTracker> Clone() const override
    {
        return std::make_unique<StuntCameraTracker>(*this);
    }
    void Update(float step, CameraRig& rig, const CameraContext& context) override;
    void Reset(CameraRig&, const CameraContext&) override
    {
        lift_ = 0.0f;
        share_ = 1.0f;
    }

private:
    float lift_ = 0.0f;  // above the ground
    float share_ = 1.0f; // of the distance behind the driver; less above a pit
};
