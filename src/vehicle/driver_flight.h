#pragma once

#include "core/maths.h"

#include <cstdint>

class Controller;
class Player;
struct GameEvent;

// The driver outside his car: aimed and launched in stunts, thrown out by a crash, steered a
// little in the air, skipping over water.
class DriverFlight
{
public:
    enum LaunchState
    {
        LAUNCH_IDLE,
        LAUNCH_AIMING,
        LAUNCH_AIMING_POWER,
        LAUNCH_DONE,
    };

    void Clear() { *this = {}; }

    // Once a frame: in the car of a stunt the nitro button aims, outside it nudges the driver.
    void UpdateAim(const Player& player, int frameMs);
    void UpdateFlight(Player& player, int frameMs);
    // While a recording plays, the needle moves as it did.
    void FollowAim(int frameMs);
    void OnEvent(Player& player, const GameEvent& event);
    // The car's axes in the ground plane, along which he is steered.
    void StoreAxes(const Matrix4& carPose);

    LaunchState launchState = LAUNCH_IDLE;
    float launchPower = 0.0f; // 0 to 1: the angle
    float secondPower = 0.0f;
    int nudgesLeft = 0;

    int waterMs = 0;    // since he fell in
    bool skips = false; // he has pressed: the water throws him up again
    bool sank = false;  // he stays there, and nobody steers him any more
    Vector3 side{1, 0, 0}, forward{0, 0, 1};
    Vector3 start; // where he left the car

private:
    void MeasureWater(Player& player, int frameMs);
    void Nudge(const Player& player);
    void Steer(Player& player, const Controller& controller, int frameMs) const;
    void UpdateLaunchPower(const Player& player, int frameMs);
    bool MoveNeedle(int frameMs);
    void PrepareLaunch();

    int aimMs_ = 0;
    int32_t skipTime_ = 0; // race clock of the press for it
    int skipDueMs_ = 0;    // in the water
};

// Takes the values of three tables of the property database for the coming event; null leaves
// what there is.
void RegisterRagdollAftertouchSettings(const char* launch, const char* nudge, const char* aftertouch);
// Lays a stunt's own table over the launch's values.
void ChangeLaunchSettings(const char* launch);
// The flattest and the steepest launch, in radians.
Vector2 GetLaunchAngles();
// Whether the game runs slower while a driver's launch is aimed.
bool IsTimeSlowWhileAiming();
