#pragma once

#include "app/race_records.h"
#include "app/race_traits.h"

#include <cstdint>
#include <string>
#include <vector>

// How far the race has got, as far as the pause button and missing controllers are concerned.
enum RacePhase
{
    PHASE_LOADED = 0,
    PHASE_LIVE_VIEW = 2,
    PHASE_ONLINE_WAIT = 5,
    PHASE_READY = 6,
    PHASE_COUNTDOWN = 7,
    PHASE_RACING = 8,
    PHASE_OVER = 9,
    PHASE_REPLAY = 10, // a recording is playing
    PHASE_LEAVING = 11,
};

// What any part of the game may ask about the running race. `RaceFlow` writes the phase and all flags.
struct RaceStatus
{
    RacePhase phase = PHASE_LOADED;
    int mode = GM_NONE, rules = GR_DEFAULT; // the rules in effect
    int derbyType = 0, stuntType = 0;
    std::string place;                     // the venue's name on screen
    float speedToBeat = 0.0f;              // m/s, the record at this venue; 0 if there is none
    int32_t clock = -3000;                 // ms; negative during the countdown
    bool paused = false;                   // the simulation does not advance
    bool frozen = false;                   // by the pause menu
    bool replay = false, tutorial = false; // a recording is playing, also while leaving the race
    // In split screen, by player: the controller each has claimed, -1 for none yet, and the one from the
    // previous race.
    std::vector<int> claimedControllers, usualControllers;

    bool HasClaimed(size_t player) const
    {
        return player < claimedControllers.size() && claimedControllers[player] >= 0;
    }
    int UsualController(size_t player) const
    {
        return player < usualControllers.size() ? usualControllers[player] : -1;
    }

    // In a frag derby, until time is up. In other events wrecked players are out.
    bool WrecksComeBack() const { return derbyType == DERBY_FRAG; }

    // A replay does not score again what was scored live. Only a lesson has results of its own.
    bool KeepsScore() const { return !replay || tutorial; }
};

// Never null: outside a race it has the defaults.
const RaceStatus& GetRaceStatus();
// Traits of the running race's rules and mode.
const RulesTraits& GetRaceRules();
const ModeTraits& GetRaceMode();

// Makes a status the current one for as long as this object lives.
class RaceStatusOwner
{
public:
    explicit RaceStatusOwner(const RaceStatus& status);
    ~RaceStatusOwner();
    RaceStatusOwner(const RaceStatusOwner&) = delete;
    RaceStatusOwner& operator=(const RaceStatusOwner&) = delete;
};
