#pragma once

#include "app/race_records.h"
#include "app/race_status.h"
#include "career/upgrade_modifiers.h"
#include "race/levels.h"

#include <array>
#include <cstdint>
#include <initializer_list>

// What garage, cup and the draw gave a participant
struct Starter
{
    int place = 1; // on the grid, from 1
    UpgradeModifiers upgrades{};
};

// One event, with all that decides it: the same value and the same keys make the same race. The menus'
// choices, a recording's head and a test each make one; nothing else is asked once the race loads.
struct RaceEvent
{
    PreRace race;
    std::array<PlayerInfo, kMaxPlayers> players; // with the computer drivers' cars and skins
    std::array<Starter, kMaxPlayers> starters;   // of the same player
    LevelSettings level;
    uint32_t seed = 0;  // of the race's own numbers
    bool counts = true; // for cup, money, records, distance and saving; a recording never does

    int CountPlayers(std::initializer_list<PlayerType> types) const;
    int CountCars() const;
    int CountParticipants() const; // those without a car, too

    // Before its start
    RaceStatus MakeStatus() const;
};
