#pragma once

// How long a car may be stuck in each way until it is put back on the road, in seconds.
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
