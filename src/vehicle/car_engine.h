#pragma once

#include "vehicle/drivetrain_node.h"

class CarParams;
struct EngineParams;

// The crank: its torque follows a curve of its revs, and the pedal.
class CarEngine : public DrivetrainNode
{
public:
    explicit CarEngine(const CarParams& params) : params_(params) {}

    void Setup(); // once the parameters are known, and whenever they changed
    void Reset() override;
    void Integrate(float stepSeconds) override;

    // The pedal, from 0 to 1. A gear change lets through only `throttleLimit`.
    void SetThrottle(float pedal, float throttleLimit);
    // The speed is that of the driven wheels over the ground, in m/s.
    void ComputeTorque(float wheelSpeed);
    // As a share of the peak torque; fades out towards the car's top speed.
    float GetTorque(float rpm, float speed) const;
    void SetSpinRate(float radPerSecond); // it never stalls

    const EngineParams& Params() const;
    float GetRpm() const { return rpm; }
    float MinRpm() const;

    float rpm = 0.0f;
    float effectiveThrottle = 0.0f;
    float nitroReserve = 0.0f; // seconds
    float torque = 0.0f;       // N m, with what the engine itself brakes
    float speedLimit = 0.0f;   // km/h; the race may lower it

private:
    const CarParams& params_;
    float idleThrottle_ = 0.0f; // keeps it turning
};
