#pragma once

#include <cstdint>
#include <xmmintrin.h>

// To the nearest whole number between -limit and limit; what is not a number becomes -limit.
inline int32_t RoundToInt(float value, int32_t limit)
{
    if (!(value > static_cast<float>(-limit)))
        return -limit;
    return value < static_cast<float>(limit) ? _mm_cvtss_si32(_mm_set_ss(value)) : limit;
}
