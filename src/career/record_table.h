#pragma once

#include <array>
#include <climits>
#include <cstdint>

// The player's own best results, kept with the career.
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

    std::array<Record, 80> records;
};
static_assert(sizeof(RecordTable) == 4160);
