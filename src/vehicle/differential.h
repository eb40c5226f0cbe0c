#pragma once

#include "vehicle/drivetrain_node.h"

class Drivetrain;
struct DifferentialParams;

// Splits torque between two outputs, and locks them together as far as its limited slip allows.
class Differential : public DrivetrainNode
{
public:
    explicit Differential(const Drivetrain& drivetrain) : drivetrain_(drivetrain) {}

    void Setup(const DifferentialParams& params, float finalRatio);
    void Integrate(float stepSeconds) override; // after its outputs

    // Computes the outputs' acceleration from the input torque and the inertia behind it.
    void Solve(float inputTorque, float inputInertia, float stepSeconds);
    float GetLockTorque() const;

private:
    std::array<float, 2> SolveFriction(const std::array<float, 2>& freeRates, float own, float others) const;

    const Drivetrain& drivetrain_;
    const DifferentialParams* params_ = nullptr;
};
