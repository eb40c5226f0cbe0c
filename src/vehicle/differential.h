#pragma once

#include "vehicle/drivetrain_node.h"

class Drivetrain;
struct DifferentialParams;

// Shares torque between two wheels, and brakes them against each other as far as its lock allows.
class Differential : public DrivetrainNode
{
public:
    explicit Differential(const Drivetrain& drivetrain) : drivetrain_(drivetrain) {}

    void Setup(const DifferentialParams& params, float finalRatio);
    void Integrate(float stepSeconds) override; // after its outputs

    // How fast its wheels speed up under that torque, with that inertia behind it.
    void Solve(float inputTorque, float inputInertia, float stepSeconds);
    float GetLockTorque() const;

private:
    std::array<float, 2> SolveFriction(const std::array<float, 2>& freeRates, float own, float others) const;

    const Drivetrain& drivetrain_;
    const DifferentialParams* params_ = nullptr;
};
