#include "vehicle/differential.h"

#include "vehicle/car.h"

#include <algorithm>
#include <cmath>

namespace
{
// Interpolates the table, and clamps at its end.
template <size_t n> float ValueAt(const std::array<float, n>& table, float place)
{
    if (!(place > 0.0f)) // also rejects NaN
        return 0.0f;
    if (place >= n - 1)
        return table[n - 1];
    const int i = static_cast<int>(place);
    return table[i] + (table[i + 1] - table[i]) * (place - i);
}

// A tyre whose force lags behind its slip would make the wheel oscillate.
float TireTorque(const DrivetrainNode& output)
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

// The braking and drag torques on the two wheels. Each wheel slows to a stop and never reverses. They affect
// each other through their common input.
std::array<float, 2> Differential::SolveFriction(const std::array<float, 2>& freeRates, float own,
                                                 float others) const
{
    const float most1 = std::fabs(outputs[0]->resistingTorque),
                most2 = std::fabs(outputs[1]->resistingTorque);
    const auto stops = [own, others](float rate, float other, float most)
    { return std::clamp(-(rate + others * other) / own, -most, most); };

    const float determinant = own * own - others * others;
    float first = (others * freeRates[1] - own * freeRates[0]) / determinant;
    float second = (others * freeRates[0] - own * freeRates[1]) / determinant;
    if (std::fabs(first) > most1)
    {
        first = std::copysign(most1, first);
        second = stops(freeRates[1], first, most2);
    }
    else if (std::fabs(second) > most2)
    {
        second = std::copysign(most2, second);
        first = stops(freeRates[0], second, most1);
    }
    return {first, second};
}

void Differential::Solve(float inputTorque, float inputInertia, float stepSeconds)
{
    DrivetrainNode &first = *outputs[0], &second = *outputs[1];
    const float wheelInertia = first.inertia + second.inertia;
    const float totalInertia = wheelInertia + inputInertia;
    float torque1 = TireTorque(first), torque2 = TireTorque(second);

    // Torque on one wheel accelerates both together, and turns them against each other.
    const float together = 1.0f / totalInertia, against = 1.0f / wheelInertia;
    const float mean = (torque1 + torque2 + inputTorque) * together,
                difference = (torque2 - torque1) * against;
    const auto [friction1, friction2] = SolveFriction(
        {first.spinRate / stepSeconds + mean - difference, second.spinRate / stepSeconds + mean + difference},
        together + against, together - against);
    torque1 += friction1;
    torque2 += friction2;
    spinAcceleration = (torque1 + torque2 + inputTorque) * together;

    // The lock tries to equalise the wheels' speeds within this step, up to its limit.
    const float apart = (torque2 - torque1) * against;
    const float faster = second.spinRate - first.spinRate + 2.0f * apart * stepSeconds;
    const float lockTorque = GetLockTorque();
    const float lock = std::clamp(faster * wheelInertia / stepSeconds, -lockTorque, lockTorque);
    const float half = apart - 0.5f * lock * against;
    first.spinAcceleration = spinAcceleration - half;
    second.spinAcceleration = spinAcceleration + half;
}
