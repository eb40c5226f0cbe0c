#pragma once

#include <cmath>

// C libraries differ in the last bit of these functions for a float, and a race has to run the same with all
// of them. A double's result rounds to the same float everywhere.
inline float Tan(float x)
{
    return static_cast<float>(std::tan(static_cast<double>(x)));
}
inline float ArcSin(float x)
{
    return static_cast<float>(std::asin(static_cast<double>(x)));
}
inline float ArcCos(float x)
{
    return static_cast<float>(std::acos(static_cast<double>(x)));
}
inline float ArcTan(float x)
{
    return static_cast<float>(std::atan(static_cast<double>(x)));
}
inline float ArcTan(float y, float x)
{
    return static_cast<float>(std::atan2(static_cast<double>(y), static_cast<double>(x)));
}
