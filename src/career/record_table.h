#pragma once

#include <array>
#include <climits>
#include <cstdint>

// The player's own best results, a record for each level, kept with the career. Only the top speed is told
// here, as the first value in mm/s: all else stands in the high scores.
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

    int32_t* TopSpeedOf(int level) // from 1; null beyond the table
    {
        return level >= 1 && level <= static_cast<int>(records.size()) ? records[level - 1].values : nullptr;
    }

    std::array<Record, 80> records;
};
static_assert(sizeof(RecordTable) == 4160);
