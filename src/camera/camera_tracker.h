#pragma once

#include "camera/camera_definition.h"

#include <memory>
#include <optional>

struct CameraContext;
class Track;
class CameraRig;
struct DamageShakeSettings;

// Positions the camera, using the other parts of its rig.
class CameraTracker
{
public:
    virtual ~CameraTracker() = default;
    virtual std::unique_ptr<CameraTracker> Clone() const = 0;

    virtual void Update(float step, CameraRig& rig, const CameraContext& context) = 0;
    // Called when the rig starts to follow the context's bodies, or when they were repositioned.
    virtual void Reset(CameraRig&, const CameraContext&) {}
    // A hit, in m/s.
    virtual void Kick(float, const CameraContext&) {}
};

std::unique_ptr<CameraTracker> MakeTracker(const CameraDefinition& definition);

// The effect of a hit on the camera: it jumps, then shakes until it comes to rest.
class DamageShake
{
public:
    void Kick(float strength, const DamageShakeSettings& settings);
    // Lifts and tilts the camera.
    void Apply(Matrix4& camera, const DamageShakeSettings& settings) const;
    void Step(const DamageShakeSettings& settings); // one step of 10 ms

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

// Places the camera and turns it to a point, with the rig's field of view for that distance.
void CameraLookAt(const Vector3& position, const Vector3& point, const CameraRig& rig,
                  const CameraContext& context);

// The height of the ground, searched on a vertical line of this length with the point in the middle.
std::optional<float> GroundHeightBelow(const Track* track, const Vector3& point, float length);

// The free distance in this direction, which need not be normalised; empty if nothing is in the way.
std::optional<float> DistanceToWall(const Track* track, const Vector3& from, const Vector3& direction,
                                    float length);

// Only if the track has water.
void KeepAboveWater(const Track* track, Vector3& position);

// The direction of a body over the ground. If it points straight up or down, its roof decides.
Vector3 GroundHeading(const Matrix4& pose);
// Thrown drivers fly head first, so this turns the driver's axes to match.
Matrix4 FlyingPose(const Matrix4& driver);
// Turns towards the position behind a heading, the shorter way round. `kept` is the fraction of the angle
// that remains after a second.
float FollowYaw(float yaw, const Vector3& heading, float kept, float step);
// Around the vertical axis.
Vector3 TurnedBy(const Vector3& offset, float yaw);
