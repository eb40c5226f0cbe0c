#pragma once

#include "camera/camera_definition.h"

#include <optional>

struct CameraContext;

// Leads a camera from key frame to key frame.
class AnimationComponent
{
public:
    explicit AnimationComponent(const CameraDefinition& definition) : definition_(&definition) {}

    void Update(float step);
    CameraKey GetFrame(const CameraContext& context);
    void Reset();
    // Whether the camera shall travel without jerks, although what leads it may jump.
    bool IsContinuous() const { return definition_->animation == CarPositionAnimation; }

private:
    const CameraDefinition* definition_;
    float elapsed_ = 0.0f;
    bool restart_ = true;
    float pathParameter_ = 0.0f; // where the car was
};

// Where a camera is.
class PositionComponent
{
public:
    explicit PositionComponent(const CameraDefinition& definition) : definition_(&definition) {}

    // In a step this moves a camera on its path, so ask once.
    Vector3 GetWorldPosition(const CameraContext& context);
    // Along the followed body's axes.
    Vector3 GetLocalOffset(const CameraContext& context);
    // Of a mounted camera, which turns with the body.
    Matrix4 GetCameraMatrix(const CameraContext& context) const;
    void ResetSmoothing() { distance_.reset(), speed_.reset(); }

    CameraKey key;
    float stepTime = 0.0f; // 0 outside a step
    bool continuous = false;

private:
    float FollowPath();

    const CameraDefinition* definition_;
    // On the path, in metres and seconds.
    std::optional<float> distance_, speed_;
    float acceleration_ = 0.0f, error_ = 0.0f;
};
