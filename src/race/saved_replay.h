#pragma once

#include "race/race_event.h"
#include "replay/replay_file.h"

#include <string>

class RaceSession;
class ScriptState;

// Between a race and the recordings that the player keeps.

// Puts the last run into the folder of replays, under a name of place and time when it gets none.
// False when nothing was recorded or the disk is full.
bool SaveReplay(const RaceEvent& event, const RaceSession& session, std::string name = {});

// The recorded event, to be seen and not to count. Without a result the message says what this game
// does not have. The scripts know the levels.
std::optional<RaceEvent> EventOf(const ReplayFile& replay, const ScriptState& scripts, int numCars,
                                 std::string& message);
