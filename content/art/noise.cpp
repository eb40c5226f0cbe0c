#include "art/noise.h"

#include <cmath>

uint32_t HashBits(uint32_t value)
{
    value = (value ^ 61) ^ (value >> 16);
    value *= 9;
    value ^= value >> 4;
    value *= 0x27d4eb2d;
    value ^= value >> 15;
    return value * 0x9e3779b1 ^ value >> 13;
}

float RandomAt(int x, int y, uint32_t seed)
{
    const uint32_t row = HashBits(static_cast<uint32_t>(y) + seed * 0x85ebca6b);
    return static_cast<float>(HashBits(static_cast<uint32_t>(x) ^ row) >> 8) / 16777216.0f;
}

float Noise(float x, float y, int period, uint32_t seed)
{
    const float left = std::floor(x), top = std::floor(y);
    const float u = x - left, v = y - top;
    const float su = u * u * u * (u * (u * 6 - 15) + 10), sv = v * v * v * (v * (v * 6 - 15) + 10);
    const auto corner = [&](int dx, int dy)
    {
        int cx = static_cast<int>(left) + dx, cy = static_cast<int>(top) + dy;
        if (period > 0)
        {
            cx = (cx % period + period) % period;
            cy = (cy % period + period) % period;
        }
        return RandomAt(cx, cy, seed);
    };
    const float above = corner(0, 0) + (corner(1, 0) - corner(0, 0)) * su;
    const float below = corner(0, 1) + (corner(1, 1) - corner(0, 1)) * su;
    return above + (below - above) * sv;
}

float Clouds(float x, float y, int octaves, int period, uint32_t seed)
{
    float sum = 0.0f, weight = 0.5f, total = 0.0f;
    for (int i = 0; i < octaves; ++i)
    {
        sum += Noise(x, y, period, seed + static_cast<uint32_t>(i)) * weight;
        total += weight;
        weight *= 0.5f;
        x *= 2;
        y *= 2;
        period *= 2;
    }
    return sum / total;
}
