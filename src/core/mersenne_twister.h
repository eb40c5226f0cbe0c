#pragma once

#include <array>
#include <cstdint>

// MT19937. The game draws from one shared generator, so the order of the draws is
// part of how a race runs: it is seeded anew where a sequence has to repeat.
class MersenneTwister
{
public:
    void Seed(uint32_t seed);
    uint32_t Draw();
    float UnitFloat();   // 0 up to, but never, 1
    float SignedFloat(); // -1 up to 1
    float Gaussian(float mean, float sigma);

private:
    void Reload();

    bool seeded_ = false;
    int left_ = 1;
    int next_ = 0;
    std::array<uint32_t, 624> state_{};
    bool hasPartner_ = false;
    float partner_ = 0.0f;
};

MersenneTwister& SharedRandom();
