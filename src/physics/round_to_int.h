#pragma once

#include "core/sse.h"

#include <cstdint>

// Rounds to the nearest integer between -limit and limit. NaN becomes -limit.
inline int32_t RoundToInt(float value, int32_t limit)
{
    if (!(value > static_cast<float>(-limit)))
        return -limit;
    return value < static_cast<float>(limit) ? _mm_cvtss_si32(_mm_set_ss(value)) : limit;
}
