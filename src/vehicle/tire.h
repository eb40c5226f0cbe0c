#pragma once

#include "vehicle/tire_dynamics.h"

// A tyre's motion and load in one step, in the plane of the ground.
struct TireMotion
{
    float load = 0.0f;         // N, never 0
    float forwardSpeed = 0.0f; // m/s, at the contact point
    float sideSpeed = 0.0f;    //
    float slipSpeed = 0.0f;    // m/s; the tread's speed relative to the ground
    float camber = 0.0f;       // sine of the camber angle
};

// The rubber between wheel and ground. Its force depends on slip, peaks at a certain slip, and builds up over
// some distance.
class Tire
{
public:
    void Setup(float wheelRadius);
    void Reset(); // for a wheel in the air

    void Update(const TireMotion& motion, const TireDynamics& ground, float stepSeconds);

    float lateralForce = 0.0f, longitudinalForce = 0.0f;     // N
    float lateralGripUse = 0.0f, longitudinalGripUse = 0.0f; // fraction of the available grip, signed
    float slipRatio = 0.0f;
    float slipAngleTangent = 0.0f;
    float combinedSlip = 0.0f;    // above 1, beyond the grip's peak
    float relaxationRatio = 1.0f; // below 1 while the force lags behind the slip
    float inducedDrag = 0.0f;     // N
    bool isRear = false;

private:
    // At a given load.
    struct Strength
    {
        Strength(const TireDynamics& ground, float load);

        float forwardStiffness, sideStiffness, camberStiffness; // N per unit of slip
        float forwardFriction, sideFriction;
    };

    void FollowSlip(const TireMotion& motion, float stepSeconds);
    void ShareGrip(const TireMotion& motion, const Strength& strength, float sideSlip);
    float TrailForce(const TireMotion& motion, const TireDynamics& ground, const Strength& strength,
                     float sideSlip) const;
    void CalmDown(const TireMotion& motion, const Strength& strength);

    float invRadius_ = 0.0f;
    float sideRate_ = 0.0f, forwardRate_ = 0.0f; // 1/m; how quickly the force builds up
    float sideRateNow_ = 0.0f;
};
