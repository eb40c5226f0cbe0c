#pragma once

#include <string>

class PlayerProfile;

// What the load and save menus show about a career.
struct SaveGameInfo
{
    bool exists = false;
    bool valid = false; // can be loaded
    std::u16string name;
    int difficulty = 0;
    int gender = 0;
    int helmet = 0;
    int suit = 0;
    int money = 0;
    int currentCar = 0;
    int carsUnlocked = 0;
    int carsTotal = 0;
    int cupsCompleted = 0;
    int currentClass = 0;
    int progress = 0; // percent
};

// The profile is only asked which cups and cars exist; its own progress does not matter.
SaveGameInfo ReadSaveGameInfo(int slot, const PlayerProfile& profile);
