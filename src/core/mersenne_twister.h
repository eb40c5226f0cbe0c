#pragma once

#include <array>
#include <cstdint>
#include <utility>
#include <vector>

// MT19937.
class MersenneTwister
{
public:
    void Seed(uint32_t seed);
    uint32_t Draw();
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
    void Reload();

    bool seeded_ = false;
    int left_ = 1;
    int next_ = 0;
    std::array<uint32_t, 624> state_{};
    bool hasPartner_ = false;
    float partner_ = 0.0f;
};

// For the race itself: drivers, throws, rules. The same seed gives the same race.
MersenneTwister& SharedRandom();
// For anything that is only seen or heard. How much it is used depends on the display and sound card, and
// must not affect a race.
MersenneTwister& EffectsRandom();
