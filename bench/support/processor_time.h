#pragma once

#include <ctime>

// A yardstick made of nothing but time: a budget.
inline void WasteProcessorTime(double seconds)
{
    const std::clock_t end = std::clock() + static_cast<std::clock_t>(seconds * CLOCKS_PER_SEC);
    while (std::clock() < end)
        continue;
}
