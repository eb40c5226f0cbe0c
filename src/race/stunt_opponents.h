#pragma once

#include "core/mapped_property.h"

#include <array>

// How well the computer's players throw. They have no cars: nobody sees more of it than results.
class StuntOpponents
{
public:
    // For a StuntType: table Data.Stunt.Stunt[0] is the first.
    explicit StuntOpponents(int stuntType);

    // A round of a player, from 2: the first one is always human.
    float Draw(int player) const;

    // The same in its parts, for games in which a round is more than one number.
    bool Fails(int player) const;
    float DrawFailure() const;
    // Around his mean, which the game may have changed.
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
