#pragma once

#include "vehicle/drivetrain_node.h"

class CarParams;
struct EngineParams;

// The crankshaft. Its torque follows a curve over rpm, and the throttle.
class CarEngine : public DrivetrainNode
{
public:
    explicit CarEngine(const CarParams& params) : params_(params) {}

    void Setup(); // whenever the parameters change
    void Reset() override;
    void Integrate(float stepSeconds) override;

    // `pedal` is 0 to 1. During a gear change, `throttleLimit` caps it.
    void SetThrottle(float pedal, float throttleLimit);
    // `wheelSpeed` is the driven wheels' speed over the ground, m/s.
    void ComputeTorque(float wheelSpeed);
    // Fraction of the peak torque. Fades out towards the car's top speed.
    float GetTorque(float rpm, float speed) const;
    void SetSpinRate(float radPerSecond); // it never stalls

    const EngineParams& Params() const;
    float GetRpm() const { return rpm; }
    float MinRpm() const;

    float rpm = 0.0f;
    float effectiveThrottle = 0.0f;
    float nitroReserve = 0.0f; // s
    float torque = 0.0f;       // N m, including engine braking
    float speedLimit = 0.0f;   // km/h; the race may lower it

private:
    const CarParams& params_;
    float idleThrottle_ = 0.0f; // keeps the engine running
};
