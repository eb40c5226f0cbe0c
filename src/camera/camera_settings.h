#pragma once

#include "core/mapped_property.h"

// What can be tuned of the cameras, each struct in a table of `Data.Camera`. Springs count steps
// of 10 ms.

struct CarTrackerSettings
{
    // A car that falls or jumps leaves the camera behind: metres for each m/s, and the most.
    float velocityScale = 0.25f, velocityMin = -1.0f, velocityMax = 1.0f;
    float springPull = 0.1f, springDamping = 0.2f;
    float rotateFactor = 0.1f; // radians of pitch for each metre
};

// A hit, in m/s, throws the camera up and tilts it.
struct DamageShakeSettings
{
    float minInput = 20.0f, maxInput = 40.0f;
    float inputScale = 0.1f;
    float springPull = 0.4f, springDamping = 0.05f;
    float rollFactor = 0.1f; // radians
    float verticalFactor = 1.0f;
};

// How far the car's pull, which is 1 at most, moves the driver's head and leans it.
struct FixedHeadSettings
{
    float locationScaleX = 0.024f, locationScaleY = 0.027f, locationScaleZ = 0.024f;
    float directionScaleX = 0.1f, directionScaleZ = 0.05f;
    float directionOffsetX = 0.0f, directionOffsetZ = 0.0f;
};

struct StuntCameraSettings
{
    float distance = 7.0f;
    // Between these heights the camera rises over the driver, up to an angle in half turns.
    float minTiltHeight = 2.0f, maxTiltHeight = 30.0f;
    float maxTiltAngle = 0.3f;
};

struct GoalBasketballSettings
{
    float heightOffset = 0.5f, fovScale = 5.0f;
};

// Where the goal of each stunt is, and where it is seen from.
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

// The settings as they stand in the property database, for as long as this lives.
class CameraSettingsTables
{
public:
    explicit CameraSettingsTables(CameraSettings& settings);

private:
    MappedTable carTracker_, damageShake_, fixedHead_, stunt_, basketball_, goalTargets_, goalLocations_;
};
