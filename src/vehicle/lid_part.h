#pragma once

#include "vehicle/car_part.h"

// A bonnet or boot lid. When loose, it turns about one axis, driven by the car's motion, its weight and the
// wind, which may tear it off.
class LidPart : public CarPart
{
public:
    LidPart(const PartMount& mount, MeshNode& node, bool isHood, ScriptState& panels);

    void SetPivot(const Vector3& point) override;
    void Step(float stepLength) override;
    void ResetPose() override;

    // Once a frame: the lid flies off after being open for a moment.
    void CheckRelease();

private:
    void Unlock() override;
    void SetOpenAxis(const Vector3& normal);
    Vector3 RestPointVelocity() const;
    float Acceleration(float stepLength); // rad/s²
    void Turn(float acceleration, float stepLength);
    void Place();

    const bool isHood_;
    float angle_ = 0.0f;           // rad; 0 is shut
    float angularVelocity_ = 0.0f; // rad/s
    float openAngle_ = 0.0f;       // rad, as drawn when fully open
    Vector3 openNormal_{0, 1, 0};  // of the lid, outwards
    Vector3 airTangent_{0, 0, 1};  // direction of the wind that shuts it
    Vector3 lever_;                // from the hinge to the node, along the node's axes
    Vector3 restPointVelocity_;    // in the previous step
    float fullyOpenTime_ = 0.0f;   // s
};
