#pragma once

#include "app/race_records.h"

#include <string>
#include <vector>

class ScriptState;

// Level numbers from the script table `Levels`, in its order. An index here is also the level's high-score
// table.
struct LevelLists
{
    std::vector<int> races;
    std::vector<int> derbies;

    void Read(const ScriptState& scripts);
};

// What a race takes from its level. Copied, because no scripts run during a race.
struct LevelSettings
{
    std::string name;
    int rules = 0; // the race's own, else the level's
    int stuntType = STUNT_NONE;
    int derbyType = DERBY_NONE;
    int startPosition = 0;
    float nitroRegeneration = 0.0f; // no effect
    int aiHandicapLevel = 1;        // a career uses the cup's instead
    std::string gfxSetPath;
    std::string trackPath;
    std::string stagePath;

    // Also fills in the race's weather, and its laps if it has none.
    void Read(const ScriptState& scripts, PreRace& race);
};
