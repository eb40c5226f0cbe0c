#pragma once

#include "career/record_table.h"
#include "core/byte_reader.h"

#include <span>

class PlayerProfile;
class SaveSlot;

// Loads and saves the career and the high scores. Slots count from 0.
//
// Two games may share one folder, so SaveCareer and WriteHighScores keep what the other one has saved.
class CareerFiles
{
public:
    CareerFiles(PlayerProfile& profile, RecordTable& records) : profile(profile), records_(records) {}

    bool ReadCareer(int slot);
    // Writes nothing if the career has not changed, and moves to a free slot if another game has saved to
    // this one.
    bool SaveCareer(int slot);
    bool WriteCareer(SaveSlot& slot); // replaces whatever the slot holds

    bool ReadHighScores();
    bool WriteHighScores();

    PlayerProfile& profile;
    int lastSlotUsed = 0;

private:
    void Encode(std::span<std::byte> payload) const;

    RecordTable& records_;
    Bytes savedCareer_, savedScores_; // as this game last read or wrote them
};
