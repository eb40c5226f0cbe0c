#pragma once

#include "race/race_event.h"

class CareerProgress;
class PlayerProfile;

// Makes an event, with its players and their grid, of what the menus left in the race's records. There
// they also find again who took part.
class RaceEntry
{
public:
    RaceEntry(RaceRecords& records, PlayerProfile& profile, CareerProgress& career);

    // The next event. In a career this moves the cup on: ask once for each.
    RaceEvent Make();
    // For the menus: the player, and whom he meets in his cup.
    void ShowCareerPlayers();

private:
    void ChooseEvent();
    void ChooseCareerEvent();
    void AdvanceCup();
    void ChooseInstantAction();
    void SetUpPlayerInfo();
    void LendStuntCars();
    void SetUpLocalPlayer(bool fromProfile);
    void AddComputerPlayers(int count);
    void PrepareStarters();
    UpgradeModifiers ChooseUpgrades(int record) const;
    float ChooseUpgradeLevel(const PlayerInfo& player) const;
    void ChooseGrid();

    RaceRecords& records_;
    PlayerProfile& profile_;
    CareerProgress& career_;
    RaceEvent event_;
};
