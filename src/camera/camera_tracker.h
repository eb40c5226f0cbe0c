#pragma once

#include "camera/camera_definition.h"

#include <memory>
#include <optional>

struct CameraContext;
class Track;
class CameraRig;
struct DamageShakeSettings;

// Places the eye, from what the other parts of its rig say.
class CameraTracker
{
public:
    virtual ~CameraTracker() = default;
    virtual std::unique_ptr<CameraTracker> Clone() const = 0;

    virtual void Update(float step, CameraRig& rig, const CameraContext& context) = 0;
    // The rig begins to follow the context's bodies, or they were put somewhere.
    virtual void Reset(CameraRig&, const CameraContext&) {}
    // A hit, in m/s.
    virtual void Kick(float, const CameraContext&) {}
};

std::unique_ptr<CameraTracker> MakeTracker(const CameraDefinition& definition);

// What a hit does to the picture: it jumps and trembles until it is still again.
class DamageShake
{
public:
    void Kick(float strength, const DamageShakeSettings& settings);
    // Lifts and tilts the camera.
    void Apply(Matrix4& camera, const DamageShakeSettings& settings) const;
    void Step(const DamageShakeSettings& settings); // swings on by 10 ms

private:
    float lift_ = 0.0f, speed_ = 0.0f;
};

// Uses the rig's parts as they are.
class PlainTracker : public CameraTracker
{
public:
    std::unique_ptr<CameraTracker> Clone() const override { return std::make_unique<PlainTracker>(*this); }
    void Update(float step, CameraRig& rig, const CameraContext& context) override;
    void Reset(CameraRig&, const CameraContext&) override { shake_ = {}; }
    void Kick(float strength, const CameraContext& context) override;

private:
    Matrix4 MountedCamera(CameraRig& rig, const CameraContext& context) const;

    DamageShake shake_;
};

// Places the eye and turns it to a point, with the rig's lens for that distance.
void CameraLookAt(const Vector3& position, const Vector3& point, const CameraRig& rig,
                  const CameraContext& context);

// The ground that a ray straight down finds, from half the length above the point to half below.
std::optional<float> GroundHeightBelow(const Track* track, const Vector3& point, float length);

// How far a camera sees along the direction, whose length does not matter; nothing when that is free.
std::optional<float> DistanceToWall(const Track* track, const Vector3& from, const Vector3& direction,
                                    float length);

// Cameras stay above the water, where there is any.
void KeepAboveWater(const Track* track, Vector3& position);

// The way over the ground in which a body points; where it points up or down, its roof tells.
Vector3 GroundHeading(const Matrix4& pose);
// A flying driver lies: his head goes first.
Matrix4 FlyingPose(const Matrix4& driver);
// Turns towards the place behind a heading, the shorter way round. `kept` is the share of the
// angle that is left after a second.
float FollowYaw(float yaw, const Vector3& heading, float kept, float step);
// About the vertical axis.
Vector3 TurnedBy(const Vector3& offset, float yaw);
