#pragma once

#include "camera/camera_tracker.h"

// Chases a car: turns behind it with a lag, avoids walls and the ground, and sways a little when the car
// jumps.
class CarCameraTracker : public CameraTracker
{
public:
    // `kept` is the fraction of the lag that remains after a second.
    explicit CarCameraTracker(float kept) : kept_(kept) {}

    std::unique_ptr<CameraTracker> Clone() const override;
    void Update(float step, CameraRig& rig, const CameraContext& context) override;
    void Reset(CameraRig& rig, const CameraContext& context) override;
    void Kick(float strength, const CameraContext& context) override;

private:
    struct Spring
    {
        float value = 0.0f, speed = 0.0f;

        void Step(float goal, float pull, float damping)
        {
            speed -= (value - goal) * pull + speed * damping;
            value += speed;
        }
    };

    Vector3 KeepDistance(Vector3 offset, float length, const CameraContext& context);
    Vector3 LookOverRoof(const Vector3& eye, const Vector3& seen, const CameraContext& context);
    Vector3 AvoidWalls(const Vector3& offset, float length, const CameraContext& context) const;

    float kept_;
    float yaw_ = 0.0f;
    float distance_ = 0.0f; // shorter than the rig's in front of a wall
    float groundLift_ = 0.0f;
    float pushed_ = 0.0f;    // m lost to a wall
    float lookAhead_ = 0.0f; // m, because of that
    Spring sway_, rise_;
    DamageShake shake_;
};
