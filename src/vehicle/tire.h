#pragma once

#include "vehicle/tire_dynamics.h"

// How a tyre stands and moves on the ground in one step, in the ground's plane.
struct TireMotion
{
    float load = 0.0f;         // N, not 0
    float forwardSpeed = 0.0f; // m/s, of the place where it touches
    float sideSpeed = 0.0f;    //
    float slipSpeed = 0.0f;    // how much faster it turns than it moves
    float camber = 0.0f;       // the sine of its lean
};

// Rubber between wheel and ground: gives force as it slips, most of it at a certain slip, and
// follows a change of slip only over some way.
class Tire
{
public:
    void Setup(float wheelRadius);
    void Reset(); // in the air

    void Update(const TireMotion& motion, const TireDynamics& ground, float stepSeconds);

    float lateralForce = 0.0f, longitudinalForce = 0.0f;     // N
    float lateralGripUse = 0.0f, longitudinalGripUse = 0.0f; // shares of what it can hold, with sign
    float slipRatio = 0.0f;
    float slipAngleTangent = 0.0f;
    float combinedSlip = 0.0f;    // 1 and more: beyond the best grip
    float relaxationRatio = 1.0f; // below 1 it lags behind its slip
    float inducedDrag = 0.0f;     // N
    bool isRear = false;

private:
    // For this load.
    struct Strength
    {
        Strength(const TireDynamics& ground, float load);

        float forwardStiffness, sideStiffness, camberStiffness; // N for each unit of slip
        float forwardFriction, sideFriction;
    };

    void FollowSlip(const TireMotion& motion, float stepSeconds);
    void ShareGrip(const TireMotion& motion, const Strength& strength, float sideSlip);
    float TrailForce(const TireMotion& motion, const TireDynamics& ground, const Strength& strength,
                     float sideSlip) const;
    void CalmDown(const TireMotion& motion, const Strength& strength);

    float invRadius_ = 0.0f;
    float sideRate_ = 0.0f, forwardRate_ = 0.0f; // 1/m: how soon it has followed
    float sideRateNow_ = 0.0f;
};
