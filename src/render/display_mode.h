#pragma once

#include <cstdint>
#include <vector>

// A resolution that an adapter can display.
struct DisplayMode
{
    int width = 0;
    int height = 0;
    int bitsPerPixel = 32;
    uint32_t multisampleMask = 0;     // bit n: supports n samples
    std::vector<int> refreshRates{0}; // 0 leaves the rate to the adapter
};
