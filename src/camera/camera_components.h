#pragma once

#include "camera/camera_definition.h"

#include <optional>

struct CameraContext;

// Moves a camera from key frame to key frame.
class AnimationComponent
{
public:
    explicit AnimationComponent(const CameraDefinition& definition) : definition_(&definition) {}

    void Update(float step);
    CameraKey GetFrame(const CameraContext& context);
    void Reset();
    // Whether the camera must move smoothly even if what leads it jumps.
    bool IsContinuous() const { return definition_->animation == CarPositionAnimation; }

private:
    const CameraDefinition* definition_;
    float elapsed_ = 0.0f;
    bool restart_ = true;
    float pathParameter_ = 0.0f; // last known position of the car
};

// The position of a camera.
class PositionComponent
{
public:
    explicit PositionComponent(const CameraDefinition& definition) : definition_(&definition) {}

    // Within a step, this moves the camera along its path, so call it only once.
    Vector3 GetWorldPosition(const CameraContext& context);
    // Along the axes of the followed body.
    Vector3 GetLocalOffset(const CameraContext& context);
    // For a mounted camera, which turns with the body.
    Matrix4 GetCameraMatrix(const CameraContext& context) const;
    void ResetSmoothing()
    {
        distance_.reset();
        speed_.reset();
    }

    CameraKey key;
    float stepTime = 0.0f; // 0 outside steps
    bool continuous = false;

private:
    float FollowPath();

    const CameraDefinition* definition_;
    // Along the path, in metres and seconds.
    std::optional<float> distance_, speed_;
    float acceleration_ = 0.0f, error_ = 0.0f;
};
