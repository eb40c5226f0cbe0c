#pragma once

#include <array>

// Something that turns between the engine and the road. The engine is the root of a tree
// whose leaves are the driven wheels.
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
    // Of it and of all below, once a ratio has changed.
    void UpdateRatios();

    DrivetrainNode* parent = nullptr; // none for the engine, and for wheels that roll freely
    std::array<DrivetrainNode*, 2> outputs{};

    float inertia = 0.001f;        // kg m²
    float ratio = 1.0f;            // turns so much faster than its first output
    float totalRatio = 1.0f;       // ... than the wheels
    float reflectedInertia = 0.0f; // of it and all below, as the wheels feel it
    float spinRate = 0.0f;         // rad/s
    float spinAcceleration = 0.0f;

    // What the ground and the brakes do to a wheel, in N m. The second slows and never turns back.
    float driveTorque = 0.0f;
    float resistingTorque = 0.0f;
};
