#pragma once

#include <ctime>

// A yardstick that is nothing but time: what may be spent on something.
inline void WasteProcessorTime(double seconds)
{
    const std::clock_t end = std::clock() + static_cast<std::clock_t>(seconds * CLOCKS_PER_SEC);
    while (std::clock() < end)
        continue;
}
