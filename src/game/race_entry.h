#pragma once

#include "app/race_records.h"
#include "career/upgrade_modifiers.h"

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

class CareerProgress;
class Player;
class PlayerProfile;
struct LevelSettings;

// Makes an event with its players and their grid of what the menus left in the race's records.
class RaceEntry
{
public:
    RaceEntry(RaceRecords& records, LevelSettings& level, PlayerProfile& profile, CareerProgress& career);

    // The level, the laps and who takes part; in a career those of the cup's next race.
    void Choose();
    int CountPlayersOfType(int type) const;
    int CountParticipants() const; // those without a car, too
    // In the order of their records. It draws the grid, so it comes before the race's own numbers.
    std::vector<std::unique_ptr<Player>> CreatePlayers();

    void SetUpLocalPlayer(bool fromProfile);
    void AddComputerPlayers(int count);

    // The player's own choice while it is plugged in, else the keyboard.
    static int GetChosenController();

    RaceRecords& records;
    LevelSettings& level;
    uint32_t seed = 0; // of the race's own numbers; always 0 in the game

private:
    void ChooseEvent();
    void ChooseCareerEvent();
    void AdvanceCup();
    void ChooseInstantAction();
    void SetUpPlayerInfo();
    std::unique_ptr<Player> CreateLocalPlayer(int record) const;
    std::unique_ptr<Player> CreateAIPlayer(int record);
    UpgradeModifiers ChooseUpgrades(int record) const;
    float ChooseUpgradeLevel(int record) const;
    void ShuffleGrid(std::span<const std::unique_ptr<Player>> players) const;

    PlayerProfile& profile_;
    CareerProgress& career_;
};
