#pragma once

#include <cstdint>
#include <vector>

// A picture size that an adapter can show.
struct DisplayMode
{
    int width = 0;
    int height = 0;
    int bitsPerPixel = 32;
    uint32_t multisampleMask = 0;     // bit n: n samples are possible
    std::vector<int> refreshRates{0}; // 0 is the adapter's own choice
};
