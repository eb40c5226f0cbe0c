#pragma once

#include "app/race_status.h"

class Player;
class PlayerScore;
struct GameEvent;

constexpr int kCountdownMs = 3000; // "3, 2, 1"

// `arg` of EVENT_RACE_PAUSE
enum PauseKind
{
    PAUSE_STEPS,
    PAUSE_WITH_MENU, // until the pause menu closes
};

// The course of a race: which event leads from which phase to which, and what a recording or a pause
// changes on the way. It alone writes these fields of the status, and hears each event before all others,
// so that they find them as the event leaves them.
class RaceFlow
{
public:
    explicit RaceFlow(RaceStatus& status) : status_(status) {}

    void OnEvent(const GameEvent& event);

    // Whether a human's keys reach his car. Without a mode there is no score.
    bool MayDrive(const Player& player, const PlayerScore* score, bool menuOpen) const;

private:
    RaceStatus& status_;
};
