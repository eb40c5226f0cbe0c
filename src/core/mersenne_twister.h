#pragma once

#include <cstdint>
#include <random>
#include <utility>
#include <vector>

// Random numbers that are the same on every machine, which the standard's distributions are not.
class MersenneTwister
{
public:
    void Seed(uint32_t seed);
    uint32_t Draw() { return static_cast<uint32_t>(generator_()); }
    float UnitFloat();   // 0 to 1, excluding 1
    float SignedFloat(); // -1 to 1
    float Gaussian(float mean, float sigma);
    // No element keeps its position.
    template <typename T> void Shuffle(std::vector<T>& list)
    {
        for (size_t i = 0; i + 1 < list.size(); ++i)
        {
            size_t other = i;
            while (other == i)
                other = Draw() % list.size();
            std::swap(list[i], list[other]);
        }
    }

private:
    std::mt19937 generator_;
    bool hasPartner_ = false;
    float partner_ = 0.0f;
};

// For the race itself: drivers, throws, rules. The same seed gives the same race.
MersenneTwister& SharedRandom();
// For anything that is only seen or heard. How much it is used depends on the display and sound card, and
// must not affect a race.
MersenneTwister& EffectsRandom();
