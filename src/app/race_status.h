#pragma once

#include "app/race_records.h"
#include "app/race_traits.h"

#include <cstdint>
#include <string>
#include <vector>

// How far the race has come, as far as the pause button and missing controllers care.
enum RacePhase
{
    PHASE_LOADED = 0,
    PHASE_LIVE_VIEW = 2,
    PHASE_ONLINE_WAIT = 5,
    PHASE_READY = 6,
    PHASE_COUNTDOWN = 7,
    PHASE_RACING = 8,
    PHASE_OVER = 9,
    PHASE_REPLAY = 10, // a recording drives
    PHASE_LEAVING = 11,
};

// What every folder of the game may ask of the running race. `RaceFlow` writes the phase and all flags.
struct RaceStatus
{
    RacePhase phase = PHASE_LOADED;
    int mode = GM_NONE, rules = GR_DEFAULT; // the rules in force
    int derbyType = 0, stuntType = 0;
    std::string place;                     // where it is held, as players call it
    float speedToBeat = 0.0f;              // m/s, the best that was reached there; 0 before
    int32_t clock = -3000;                 // milliseconds; the countdown lies below 0
    bool paused = false;                   // no steps
    bool frozen = false;                   // by the pause menu
    bool replay = false, tutorial = false; // a recording drives, also while the race is left
    // In split screen, in the order of the players: what each has taken, -1 for who has none yet, and what he
    // had in the race before.
    std::vector<int> claimedControllers, usualControllers;

    bool HasClaimed(size_t player) const
    {
        return player < claimedControllers.size() && claimedControllers[player] >= 0;
    }
    int UsualController(size_t player) const
    {
        return player < usualControllers.size() ? usualControllers[player] : -1;
    }

    // Of a derby that counts them, until its time is over. In others they are out.
    bool WrecksComeBack() const { return derbyType == DERBY_FRAG; }

    // What a recording shows has been counted already. Only a lesson comes to results of its own.
    bool KeepsScore() const { return !replay || tutorial; }
};

// Outside a race one with the defaults, so nobody asks for null.
const RaceStatus& GetRaceStatus();
// What its rules and its mode mean
const RulesTraits& GetRaceRules();
const ModeTraits& GetRaceMode();

// Makes a status the one that is asked for, as long as both live.
class RaceStatusOwner
{
public:
    explicit RaceStatusOwner(const RaceStatus& status);
    ~RaceStatusOwner();
    RaceStatusOwner(const RaceStatusOwner&) = delete;
    RaceStatusOwner& operator=(const RaceStatusOwner&) = delete;
};
