#pragma once

#include "core/mapped_property.h"

// The tunable values of cameras, with a table in `Data.Camera` for each struct. Springs are calculated per 10
// ms step.

struct CarTrackerSettings
{
    // The camera lags behind a car that falls or jumps: metres per m/s, and the limits.
    float velocityScale = 0.25f, velocityMin = -1.0f, velocityMax = 1.0f;
    float springPull = 0.1f, springDamping = 0.2f;
    float rotateFactor = 0.1f; // rad of pitch per metre
};

// A hit, in m/s, jolts the camera upwards and tilts it.
struct DamageShakeSettings
{
    float minInput = 20.0f, maxInput = 40.0f;
    float inputScale = 0.1f;
    float springPull = 0.4f, springDamping = 0.05f;
    float rollFactor = 0.1f; // rad
    float verticalFactor = 1.0f;
};

// How far the car's acceleration, at most 1, moves and tilts the driver's head.
struct FixedHeadSettings
{
    float locationScaleX = 0.024f, locationScaleY = 0.027f, locationScaleZ = 0.024f;
    float directionScaleX = 0.1f, directionScaleZ = 0.05f;
    float directionOffsetX = 0.0f, directionOffsetZ = 0.0f;
};

struct StuntCameraSettings
{
    float distance = 7.0f;
    // Between these heights the camera rises above the driver, up to this angle in half turns.
    float minTiltHeight = 2.0f, maxTiltHeight = 30.0f;
    float maxTiltAngle = 0.3f;
};

struct GoalBasketballSettings
{
    float heightOffset = 0.5f, fovScale = 5.0f;
};

// The position of the goal in each stunt, and below the camera's.
struct GoalTargetSettings
{
    Vector3 curling{204, 17, 58}, darts{-150.33f, 47.84f, 108.9f}, stumpjack{-215, 45, -240};
    Vector3 highJump{95, 90, -330}, fieldGoal{97, 90, -330}, bowling{12, 65, 120};
    Vector3 soccer{-176.1f, 72.06f, -66.01f};
};

struct GoalLocationSettings
{
    Vector3 curling{204, 68, 48}, darts{-149.7f, 50, 66.7f}, stumpjack{-215, 45, -200};
    Vector3 highJump{95, 90, -200}, fieldGoal{97, 120, -280}, bowling{12, 65, 100};
    Vector3 soccer0{-146.46f, 91.83f, -45.81f}, soccer1{-216.46f, 91.83f, -45.81f};
    Vector3 soccer2{-146.46f, 70.83f, -45.81f}, soccer3{-210.46f, 70.83f, -45.81f};
};

struct CameraSettings
{
    CarTrackerSettings carTracker;
    DamageShakeSettings damageShake;
    FixedHeadSettings fixedHead;
    StuntCameraSettings stunt;
    GoalBasketballSettings basketball;
    GoalTargetSettings goalTargets;
    GoalLocationSettings goalLocations;
};

// Maps the settings to the property database as long as it exists.
class CameraSettingsTables
{
public:
    explicit CameraSettingsTables(CameraSettings& settings);

private:
    MappedTable carTracker_, damageShake_, fixedHead_, stunt_, basketball_, goalTargets_, goalLocations_;
};
