#pragma once

#include <array>

// A rotating part between engine and road. They form a tree with the engine as its root and the driven wheels
// as its leaves.
class DrivetrainNode
{
public:
    DrivetrainNode() = default;
    virtual ~DrivetrainNode() = default;
    DrivetrainNode(const DrivetrainNode&) = delete;
    DrivetrainNode& operator=(const DrivetrainNode&) = delete;

    virtual void Reset();
    virtual void Integrate(float stepSeconds) = 0;

    void Drive(DrivetrainNode& first);
    void Drive(DrivetrainNode& first, DrivetrainNode& second);
    // For this part and everything below, after a ratio changed.
    void UpdateRatios();

    DrivetrainNode* parent = nullptr; // null for the engine and for undriven wheels
    std::array<DrivetrainNode*, 2> outputs{};

    float inertia = 0.001f;        // kg m²
    float ratio = 1.0f;            // its speed relative to its first output
    float totalRatio = 1.0f;       // relative to the wheels
    float reflectedInertia = 0.0f; // of this part and everything below, as felt at the wheels
    float spinRate = 0.0f;         // rad/s
    float spinAcceleration = 0.0f;

    // Torque from the ground and the brakes on a wheel, N m. `resistingTorque` only slows it down and never
    // reverses it.
    float driveTorque = 0.0f;
    float resistingTorque = 0.0f;
};
