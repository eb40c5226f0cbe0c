#pragma once

#include "camera/camera_components.h"
#include "camera/camera_tracker.h"

#include <memory>
#include <vector>

// One way of looking at something: what its definition tells, at work. A copy looks the same way,
// and starts to move anew.
class CameraRig
{
public:
    explicit CameraRig(std::shared_ptr<const CameraDefinition> definition);
    CameraRig(const CameraRig& other);
    CameraRig(CameraRig&&) = default;

    const CameraDefinition& GetDefinition() const { return *definition_; }
    void SetTracker(std::unique_ptr<CameraTracker> tracker) { tracker_ = std::move(tracker); }

    // Begins to follow the context's bodies.
    void Init(const CameraContext& context);
    // One step of 10 ms: moves the context's eye.
    void Update(float step, const CameraContext& context);
    // A camera that is chosen again starts at the beginning of its way.
    void RestartAnimation();
    // A hit, in m/s; nothing while the camera is new.
    void Kick(float strength, const CameraContext& context);

    // For trackers.
    Vector3 GetTarget(const CameraContext& context) const;
    float GetFov(float distance) const; // in radians

    PositionComponent position;
    std::optional<int> fixedKey;      // shows this key frame alone
    CarVisibility ownCar = CAR_SHOWN; // how the camera's own car appears in its view
    bool speedZoom = true;            // sees more to the sides at speed

private:
    void DistributeKey(const CameraContext& context);

    std::shared_ptr<const CameraDefinition> definition_;
    AnimationComponent animation_;
    std::unique_ptr<CameraTracker> tracker_;
    CameraKey key_;
    int steps_ = 0; // since Init
};

using CameraSet = std::vector<CameraRig>;
