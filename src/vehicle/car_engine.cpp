#include "vehicle/car_engine.h"

#include "core/units.h"
#include "vehicle/car_params.h"

#include <algorithm>
#include <cmath>

namespace
{
constexpr float kRpmPerRadian = 9.549296f; // rpm per rad/s
constexpr float kLeastRevsAboveStall = 100.0f;
} // namespace

const EngineParams& CarEngine::Params() const
{
    return params_.engine;
}

float CarEngine::MinRpm() const
{
    return Params().zeroPowerRpm + kLeastRevsAboveStall;
}

void CarEngine::Setup()
{
    speedLimit = params_.speedLimit;
    const EngineParams& engine = Params();
    inertia = engine.inertiaEngine;
    // The throttle at which the engine's pull equals its own drag.
    const float braking = engine.engineFriction * engine.idleRpm;
    idleThrottle_ = braking / (GetTorque(engine.idleRpm, 0.0f) * engine.peakTorque + braking);
}

void CarEngine::Reset()
{
    DrivetrainNode::Reset();
    SetSpinRate(Params().idleRpm / kRpmPerRadian);
    effectiveThrottle = 0.0f;
}

void CarEngine::SetSpinRate(float radPerSecond)
{
    rpm = std::max(radPerSecond * kRpmPerRadian, MinRpm());
    spinRate = rpm / kRpmPerRadian;
}

void CarEngine::Integrate(float stepSeconds)
{
    SetSpinRate(spinRate + stepSeconds * spinAcceleration);
}

void CarEngine::SetThrottle(float pedal, float throttleLimit)
{
    effectiveThrottle = rpm < Params().idleRpm ? pedal * (1.0f - idleThrottle_) + idleThrottle_ : pedal;
    effectiveThrottle = std::min(effectiveThrottle, throttleLimit);
}

void CarEngine::ComputeTorque(float wheelSpeed)
{
    torque = GetTorque(rpm, std::fabs(wheelSpeed)) * Params().peakTorque * effectiveThrottle -
             (1.0f - effectiveThrottle) * Params().engineFriction * rpm;
}

float CarEngine::GetTorque(float atRpm, float speed) const
{
    const float topSpeed = speedLimit / kKmh;
    const float fade = std::clamp((topSpeed - std::fabs(speed)) * 0.5f, 0.0f, 1.0f);
    return fade * Params().TorqueShare(atRpm);
}
