#pragma once

#include <cmath>
#include <numbers>
#include <span>

// The range of rpm, or of load, in which a recording plays. It fades in and out where its range overlaps its
// neighbours'.
struct CrossFader
{
    float gain = 0.0f;
    float rangeStart = 0.0f, rangeEnd = 0.0f;
    float fullStart = 0.0f, fullEnd = 0.0f;

    float GetGain(float x) const
    {
        if (x < rangeStart || x > rangeEnd)
            return 0.0f;
        if (x < fullStart)
            return gain * Rise((x - rangeStart) / (fullStart - rangeStart));
        if (x > fullEnd)
            return gain * Rise((rangeEnd - x) / (rangeEnd - fullEnd));
        return gain;
    }

    // Works out where fades begin and end, from ranges in rising order.
    static void Link(std::span<CrossFader> faders)
    {
        for (size_t i = 0; i < faders.size(); ++i)
        {
            faders[i].fullStart = i == 0 ? faders[i].rangeStart : faders[i - 1].rangeEnd;
            faders[i].fullEnd = i + 1 == faders.size() ? faders[i].rangeEnd : faders[i + 1].rangeStart;
        }
    }

private:
    // 0.75 in the middle: two recordings of an engine are hardly correlated, so their powers add up.
    static float Rise(float t)
    {
        const float fall = 0.5f * (1.0f + std::cos(std::numbers::pi_v<float> * t));
        return 1.0f - fall * fall;
    }
};
