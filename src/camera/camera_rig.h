#pragma once

#include "camera/camera_components.h"
#include "camera/camera_tracker.h"

#include <memory>
#include <vector>

// One way of looking at something: a camera definition in use. A copy has the same view, and starts its
// motion from the beginning.
class CameraRig
{
public:
    explicit CameraRig(std::shared_ptr<const CameraDefinition> definition);
    CameraRig(const CameraRig& other);
    CameraRig(CameraRig&&) = default;

    const CameraDefinition& GetDefinition() const { return *definition_; }
    void SetTracker(std::unique_ptr<CameraTracker> tracker) { tracker_ = std::move(tracker); }

    // Starts to follow the bodies in the context.
    void Init(const CameraContext& context);
    // One step of 10 ms: moves the context's camera node.
    void Update(float step, const CameraContext& context);
    // A camera that is selected again starts from its first key frame.
    void RestartAnimation();
    // Shakes the camera after a hit, in m/s. Does nothing in its first steps.
    void Kick(float strength, const CameraContext& context);

    // Used by trackers.
    Vector3 GetTarget(const CameraContext& context) const;
    float GetFov(float distance) const; // in radians

    PositionComponent position;
    std::optional<int> fixedKey;      // only uses this key frame
    CarVisibility ownCar = CAR_SHOWN; // how the car appears in its own camera
    bool speedZoom = true;            // widens the field of view with speed

private:
    void DistributeKey(const CameraContext& context);

    std::shared_ptr<const CameraDefinition> definition_;
    AnimationComponent animation_;
    std::unique_ptr<CameraTracker> tracker_;
    CameraKey key_;
    int steps_ = 0; // since Init
};

using CameraSet = std::vector<CameraRig>;
