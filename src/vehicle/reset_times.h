#pragma once

// Seconds that a car may be in trouble before it is reset.
struct ResetTimes
{
    float air = 5.0f;
    float jam = 1.0f;
    float outOfTrack = 2.0f;
    float illegal1 = 2.0f;
    float illegal2 = 0.1f;
};

inline ResetTimes& GetResetTimes()
{
    static ResetTimes times;
    return times;
}
