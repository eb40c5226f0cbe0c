#pragma once

#include "core/maths.h"

#include <array>
#include <span>

class AIPlayer;
class GameMode;
class Player;
class ScriptValueRef;

// Keeps a race close: computer drivers wait for the player and catch up, as far as
// data/scripts/handicap.ked says.
class CatchUp
{
public:
    // What the player is doing decides how much the others wait.
    enum Place
    {
        RACING,
        AIRBORNE,
        OFF_TRACK,
        PLACES,
    };

    // Ranges are distances in metres: where the effect starts, and where it is full.
    struct Group
    {
        Vector3 throttleMax{1, 1, 1}; // by how far ahead in the lap a driver is
        Vector3 throttleRange;
        float throttleReduction = 0.0f;
        Vector2 turnRange;      // no effect
        float turnScale = 0.0f; // no effect
        Vector2 turboRangeAhead, turboRangeBehind;
        float turboAdjustAhead = 0.0f, turboAdjustBehind = 0.0f; // g of extra drive
    };

    struct Extra
    {
        float loPosLimit = 5.0f, hiPosLimit = 2.0f; // no effect
        Vector2 aiExtraTurboRange{100, 500};        // m behind
        Vector2 aiExtraTurbo{1, 2};                 // g
        float catchUpProfileRange = 10.0f;
        float handicapProfileRange = 25.0f;
        float handicapProfileSpeedLimit = 50.0f; // m/s
        float slideFrictionScale = 1.0f;         // for all computer drivers
        float brakeFrictionScale = 1.0f;
        float speedLimit = 0.0f; // km/h; 0 for none
    };

    void Load(int level); // from 1
    void Restart() { airborneMs_ = 0; }
    // Once a frame. Without a player to wait for, the drivers keep their pace.
    void Update(std::span<Player* const> players, const Player* reference, const GameMode* mode, int frameMs);

    std::array<Group, PLACES> groups;
    Extra extra;
    int airborneDelayMs = 0;               // how long a flight still counts after landing
    float handicapLimitDistance = 1200.0f; // no effect

private:
    struct Gap;

    Place FollowFlight(const Player& reference, int frameMs);
    void Help(AIPlayer& driver, const Gap& gap, const Group& group) const;
    float TurboFor(const Gap& gap, const Group& group) const;
    static float ThrottleFor(const AIPlayer& driver, const Gap& gap, const Group& group);
    void ChooseProfile(AIPlayer& driver, const Gap& gap) const;

    int airborneMs_ = 0;
};
