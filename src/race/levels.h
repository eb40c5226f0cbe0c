#pragma once

#include "app/race_records.h"

#include <string>
#include <vector>

class ScriptState;

// The levels of the script table `Levels`, by number, in its order: a level's place
// here is its high-score table.
struct LevelLists
{
    std::vector<int> races;
    std::vector<int> derbies;

    void Read(const ScriptState& scripts);
};

// What the coming race takes from its level. Copied, since a race has no scripts.
struct LevelSettings
{
    std::string name;
    int rules = 0; // the race's own, or the level's
    int stuntType = STUNT_NONE;
    int derbyType = DERBY_NONE;
    int startPosition = 0;
    int aiHandicapLevel = 1; // in a career the cup's
    std::string gfxSetPath;
    std::string trackPath;
    std::string stagePath;

    // Also gives the race its laps, unless it has some, and its weather.
    void Read(const ScriptState& scripts, PreRace& race);
};
