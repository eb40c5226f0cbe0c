#pragma once

#include "career/record_table.h"

class PlayerProfile;
class SaveSlot;

// Between the career in memory and its file, and between the high scores and theirs. Slots count from 0.
class CareerFiles
{
public:
    CareerFiles(PlayerProfile& profile, RecordTable& records) : profile(profile), records_(records) {}

    bool ReadCareer(int slot);
    bool WriteCareer(SaveSlot& slot); // and commits it
    static bool ReadHighScores();
    static bool WriteHighScores();

    PlayerProfile& profile;
    int lastSlotUsed = 0;

private:
    RecordTable& records_;
};
