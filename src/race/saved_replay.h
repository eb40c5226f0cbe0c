#pragma once

#include "race/race_event.h"
#include "replay/replay_file.h"

#include <string>

class RaceSession;
class ScriptState;

// Saves races as replays, and turns replays back into events.

// Saves the last run in the replay folder. An empty name is replaced by the place and time. False if nothing
// was recorded or the disk is full.
bool SaveReplay(const RaceEvent& event, const RaceSession& session, std::string name = {});

// The recorded event, for watching: it does not count. If the game lacks something it needs, there is no
// result, and `message` says what. The scripts define the levels.
std::optional<RaceEvent> EventOf(const ReplayFile& replay, const ScriptState& scripts, int numCars,
                                 std::string& message);
