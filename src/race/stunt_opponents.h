#pragma once

#include "core/mapped_property.h"

#include <array>

// How well computer players throw. They have no cars; only their results are shown.
class StuntOpponents
{
public:
    // `stuntType` is a StuntType; the first one's table is Data.Stunt.Stunt[0].
    explicit StuntOpponents(int stuntType);

    // One round's result. Players count from 2, since the first is always human.
    float Draw(int player) const;

    // The separate steps, for games where a round is more than one number.
    bool Fails(int player) const;
    float DrawFailure() const;
    // Around the player's mean, which the game may adjust.
    float DrawSuccess(float mean, float deviation) const;

    struct Thrower
    {
        float mean = 0.0f, deviation = 0.0f;
        float failProb = 0.0f;
    };
    const Thrower& Of(int player) const;

    struct Range
    {
        float maxSuccess = 0.0f, minSuccess = 0.0f;
        float maxFailure = 0.0f, minFailure = 0.0f;
        Bool32 roundOff = false;
    };

private:
    static constexpr int kThrowers = 7;

    Range range_;
    std::array<Thrower, kThrowers> throwers_;
};
