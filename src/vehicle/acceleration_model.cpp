#include "vehicle/acceleration_model.h"

#include "core/trigonometry.h"
#include "core/units.h"
#include "vehicle/car_params.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace
{
constexpr float kStep = 0.01f;            // s
constexpr float kTargetSpeed = 41.11111f; // m/s: 148 km/h
constexpr float kPeakFriction = 1.65f;
} // namespace

float AccelerationModel::Ratio(int gear) const
{
    return car_.transmission.gears[gear].ratio * car_.transmission.endRatio;
}

float AccelerationModel::EngineTorque(float rpm, float speedKmh) const
{
    const float nearLimit = std::clamp((car_.speedLimit - speedKmh) * 0.5f, 0.0f, 1.0f);
    return nearLimit * car_.engine.TorqueShare(rpm);
}

void AccelerationModel::Step()
{
    const AxleTires& tires = car_.DrivenTires();
    const bool fourWheels = car_.body.frontTraction && car_.body.rearTraction;
    const float ratio = Ratio(gear_), endRatio = car_.transmission.endRatio;
    const float torque = EngineTorque(rpm_, speed_ * kKmh);

    const float slip = (wheelSpin_ * tires.radius - speed_) / std::fabs(speed_) /
                       (car_.tires.optimalSlipRatio * 1.1f) * 2.68f;
    const float grip = std::sin(1.4f * ArcTan(1.2f * 0.714f * slip - 0.2f * ArcTan(0.714f * slip)));
    const float tireForce = grip * car_.mass * kGravity * 0.25f * kPeakFriction; // one wheel's

    const float inertia =
        4.0f * tires.momentOfInertia +
        ratio * ratio * (car_.transmission.gears[gear_].inertia + car_.engine.inertiaEngine) +
        endRatio * endRatio * car_.DrivenDifferential().inertia;
    const float force = torque * car_.engine.turboAcceleration * car_.mass * kGravity +
                        (fourWheels ? 4.0f : 2.0f) * tireForce;
    float wheelTorque =
        ratio * torque * car_.engine.peakTorque * (fourWheels ? 0.5f : 1.0f) - tireForce * tires.radius;
    if (slip > 3.0f && wheelTorque > 0.0f)
        wheelTorque = 0.0f;

    wheelSpin_ += wheelTorque / inertia * kStep;
    speed_ += force / car_.mass * kStep;
    const float rpmBefore = rpm_;
    rpm_ = wheelSpin_ * ratio * 60.0f / (2.0f * std::numbers::pi_v<float>);
    if (rpm_ < car_.engine.idleRpm)
        rpm_ = car_.engine.idleRpm;
    else if (gear_ < car_.transmission.numGears)
    {
        const float nextTorque = EngineTorque(rpmBefore * Ratio(gear_ + 1) / ratio, speed_ * kKmh);
        if (nextTorque > torque || rpm_ > car_.engine.redLineRpm)
            ++gear_;
    }
}

int AccelerationModel::Run(int maxSteps)
{
    rpm_ = car_.engine.idleRpm;
    for (int step = 0; step < maxSteps; ++step)
    {
        Step();
        if (speed_ >= kTargetSpeed)
            return step;
    }
    return maxSteps - 1;
}
