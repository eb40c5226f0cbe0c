#include "core/mersenne_twister.h"

#include <algorithm>
#include <cmath>

void MersenneTwister::Seed(uint32_t seed)
{
    generator_.seed(seed);
    // Seeding must make a sequence repeat, so nothing may be left of the old one.
    hasPartner_ = false;
}

float MersenneTwister::UnitFloat()
{
    // The highest 128 values would round up to 1, which is out of range for an index.
    return std::min(static_cast<float>(Draw()) * 0x1p-32f, 0x1.fffffep-1f);
}

float MersenneTwister::SignedFloat()
{
    return static_cast<float>(Draw()) * 0x1p-31f - 1.0f;
}

// The polar Box-Muller method yields two deviates at a time.
float MersenneTwister::Gaussian(float mean, float sigma)
{
    if (hasPartner_)
    {
        hasPartner_ = false;
        return mean + sigma * partner_;
    }
    float v1, v2, s;
    do
    {
        v1 = SignedFloat();
        v2 = SignedFloat();
        s = v1 * v1 + v2 * v2;
    } while (s >= 1.0f || s == 0.0f);
    const float f = std::sqrt(-2.0f * std::log(s) / s);
    partner_ = v2 * f;
    hasPartner_ = true;
    return mean + sigma * v1 * f;
}

MersenneTwister& SharedRandom()
{
    static MersenneTwister generator;
    return generator;
}

MersenneTwister& EffectsRandom()
{
    static MersenneTwister generator;
    return generator;
}
