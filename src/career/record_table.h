#pragma once

#include <array>
#include <climits>
#include <cstdint>

// The player's own records, one per level, saved with the career. Only the top speed is used, the first value
// in mm/s; all other records are in the high scores.
struct RecordTable
{
    struct Record
    {
        char16_t name[16] = {};
        uint8_t car = 255;
        uint8_t zero[3] = {};
        int32_t time = INT_MAX;
        int32_t values[3] = {};
    };

    int32_t* TopSpeedOf(int level) // from 1; null if out of range
    {
        return level >= 1 && level <= static_cast<int>(records.size()) ? records[level - 1].values : nullptr;
    }

    std::array<Record, 80> records;
};
static_assert(sizeof(RecordTable) == 4160);
