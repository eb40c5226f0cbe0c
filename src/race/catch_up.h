#pragma once

#include "core/maths.h"

#include <array>
#include <span>

class AIPlayer;
class GameMode;
class Player;
class ScriptValueRef;

// Keeps a race together: computer drivers wait for the player and catch up with him. How much
// stands in data/scripts/handicap.ked.
class CatchUp
{
public:
    // Where the player is decides how much he is waited for.
    enum Place
    {
        RACING,
        AIRBORNE,
        OFF_TRACK,
        PLACES,
    };

    // Ranges are distances in metres, from the first effect to the full one.
    struct Group
    {
        Vector3 throttleMax{1, 1, 1}; // of who is so far ahead in the lap
        Vector3 throttleRange;
        float throttleReduction = 0.0f;
        Vector2 turboRangeAhead, turboRangeBehind;
        float turboAdjustAhead = 0.0f, turboAdjustBehind = 0.0f; // g of extra drive
    };

    struct Extra
    {
        Vector2 aiExtraTurboRange{100, 500}; // of who is far behind
        Vector2 aiExtraTurbo{1, 2};          // g
        float catchUpProfileRange = 10.0f;
        float handicapProfileRange = 25.0f;
        float handicapProfileSpeedLimit = 50.0f; // m/s
        float slideFrictionScale = 1.0f;         // of all computer drivers
        float brakeFrictionScale = 1.0f;
        float speedLimit = 0.0f; // km/h; 0 is none
    };

    void Load(int level); // from 1
    void Restart() { airborneMs_ = 0; }
    // Once a frame. Without a player to wait for they drive on as they do.
    void Update(std::span<Player* const> players, const Player* reference, const GameMode* mode, int frameMs);

    std::array<Group, PLACES> groups;
    Extra extra;
    int airborneDelayMs = 0; // a flight counts for so long after its end

private:
    struct Gap;

    Place FollowFlight(const Player& reference, int frameMs);
    void Help(AIPlayer& driver, const Gap& gap, const Group& group) const;
    float TurboFor(const Gap& gap, const Group& group) const;
    static float ThrottleFor(const AIPlayer& driver, const Gap& gap, const Group& group);
    void ChooseProfile(AIPlayer& driver, const Gap& gap) const;

    int airborneMs_ = 0;
};
