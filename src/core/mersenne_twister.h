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
    float UnitFloat();   // 0 up to, but never, 1
    float SignedFloat(); // -1 up to 1
    float Gaussian(float mean, float sigma);
    // Nothing stays in its place.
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

// The race's: drivers, throws, rules. What draws from it happens again when it is seeded alike.
MersenneTwister& SharedRandom();
// For all that is only seen or heard. How often that draws depends on the screen and on the sound
// card, and must not change a race.
MersenneTwister& EffectsRandom();
