#include "core/mersenne_twister.h"

#include <algorithm>
#include <cmath>

namespace
{
constexpr uint32_t kDefaultSeed = 5489;

uint32_t Twist(uint32_t u, uint32_t v)
{
    return (((u & 0x80000000u) | (v & 0x7FFFFFFFu)) >> 1) ^ ((v & 1u) ? 0x9908B0DFu : 0u);
}
} // namespace

void MersenneTwister::Seed(uint32_t seed)
{
    state_[0] = seed;
    for (uint32_t i = 1; i < state_.size(); ++i)
        state_[i] = 1812433253u * (state_[i - 1] ^ (state_[i - 1] >> 30)) + i;
    seeded_ = true;
    left_ = 1;
    // Seeding must make a sequence repeat, so nothing may be left of the old one.
    hasPartner_ = false;
}

void MersenneTwister::Reload()
{
    if (!seeded_)
        Seed(kDefaultSeed);
    const int n = 624, m = 397;
    for (int k = 0; k < n; ++k)
        state_[k] = state_[(k + m) % n] ^ Twist(state_[k], state_[(k + 1) % n]);
    left_ = n;
    next_ = 0;
}

uint32_t MersenneTwister::Draw()
{
    if (--left_ <= 0)
        Reload();
    uint32_t y = state_[next_++];
    y ^= y >> 11;
    y ^= (y << 7) & 0x9D2C5680u;
    y ^= (y << 15) & 0xEFC60000u;
    return y ^ (y >> 18);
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
