#include "vehicle/differential.h"

#include "vehicle/car.h"

#include <algorithm>
#include <cmath>

namespace
{
// Between two entries of the table; the last one from its end on.
template <size_t n> float ValueAt(const std::array<float, n>& table, float place)
{
    if (place <= 0.0f)
        return 0.0f;
    if (place >= n - 1)
        return table[n - 1];
    const int i = static_cast<int>(place);
    return table[i] + (table[i + 1] - table[i]) * (place - i);
}

// A tyre that follows its slip slowly would make the wheel swing.
float TyreTorque(const DrivetrainNode& output)
{
    const float relaxation = static_cast<const Wheel&>(output).tire.relaxationRatio;
    return output.driveTorque * (relaxation < 2.0f ? relaxation * 0.45f + 0.1f : 1.0f);
}
} // namespace

void Differential::Setup(const DifferentialParams& params, float finalRatio)
{
    params_ = &params;
    inertia = params.inertia;
    ratio = finalRatio;
}

void Differential::Integrate(float)
{
    spinRate = 0.5f * (outputs[0]->spinRate + outputs[1]->spinRate);
}

float Differential::GetLockTorque() const
{
    const Car& car = drivetrain_.car;
    const float speed = Length(car.body.linearVelocity);
    return params_->maxTorque *
           std::max({ValueAt(params_->throttle, car.throttle * 10.0f),
                     ValueAt(params_->brake, car.brake * 10.0f), ValueAt(params_->speed, speed * 0.36f)});
}

void Differential::Solve(float inputTorque, float inputInertia, float stepSeconds)
{
    DrivetrainNode &first = *outputs[0], &second = *outputs[1];
    const float wheelInertia = first.inertia + second.inertia;
    const float totalInertia = wheelInertia + inputInertia;
    const float tyre1 = TyreTorque(first), tyre2 = TyreTorque(second);

    // Friction stops both wheels at most, and never turns them back.
    float friction1 = std::fabs(first.resistingTorque), friction2 = std::fabs(second.resistingTorque);
    const float stopping = spinRate / stepSeconds * totalInertia + tyre1 + tyre2 + inputTorque;
    const float friction = friction1 + friction2;
    const float share = friction > std::fabs(stopping) ? -stopping / friction
                        : stopping > 0.0f              ? -1.0f
                                                       : 1.0f;
    friction1 *= share, friction2 *= share;

    const float torque1 = friction1 + tyre1, torque2 = friction2 + tyre2;
    spinAcceleration = (torque1 + torque2 + inputTorque) / totalInertia;

    // The lock wants both to turn alike after this step, and is only so strong.
    const float apart = (torque2 - torque1) / wheelInertia;
    const float difference = second.spinRate - first.spinRate + 2.0f * apart * stepSeconds;
    const float lockTorque = GetLockTorque();
    const float lock = std::clamp(difference * wheelInertia / stepSeconds, -lockTorque, lockTorque);
    const float half = apart - 0.5f * lock / wheelInertia;
    first.spinAcceleration = spinAcceleration - half;
    second.spinAcceleration = spinAcceleration + half;
}
