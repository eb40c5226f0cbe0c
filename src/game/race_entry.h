#pragma once

#include "race/race_event.h"

class CareerProgress;
class PlayerProfile;

// Turns what the menus left in the race records into an event with players and a grid. The records then also
// say who took part.
class RaceEntry
{
public:
    RaceEntry(RaceRecords& records, PlayerProfile& profile, CareerProgress& career);

    // The next event. In a career this advances the cup, so call it once per race.
    RaceEvent Make();
    // For the menus: the player and the opponents in the current cup.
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
