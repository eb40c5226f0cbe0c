#pragma once

#include "vehicle/car_params.h"

#include <vector>

// How one car's tyres grip on one kind of ground. Of a pair, b counts for each kilonewton of load.
struct TireDynamics
{
    float rollingResistance = 0.0f; // share of the load
    float inducedDrag = 0.0f;
    float pneumaticTrail = 0.0f;
    float pneumaticOffset = 0.0f;
    float slipStiffness = 0.0f;       // N for each unit of slip ratio and kilonewton
    ParameterPair corneringStiffness; // a: the greatest, N; b: the load that has it, kN
    ParameterPair forwardFriction, sideFriction;
    float frictionBoost = 0.0f; // extra grip that doesn't make the car lean

    // The driver's friends (DrivingHelps). Rates in 1/s
    float slideUnderSteer = 0.0f;
    float slideControl = 0.0f;
    float underSteer = 0.0f;
    float slowDown = 0.0f;
    float antiSpin = 0.0f;
};

// One for each child of the table Data.Physics.TireDynamics, in its order.
std::vector<TireDynamics> ReadTireDynamics(const CarParams& params);
