#pragma once

#include "race/stunt_state.h"

// The games, each with its row in a file of its own.
extern const StuntTraits kCurling, kBullseye, kHighJump, kStoneSkipping, kRingOfFire, kDarts, kBreakdown,
    kRoyalFlush, kSkiJump, kFieldGoal, kBowling, kBasketball, kBaseball, kSoccer;

constexpr const StuntTraits* kStunts[] = {
    &kCurling,    &kBullseye, &kHighJump,  &kStoneSkipping, &kRingOfFire, &kDarts,    &kBreakdown,
    &kRoyalFlush, &kSkiJump,  &kFieldGoal, &kBowling,       &kBasketball, &kBaseball, &kSoccer,
};

// The row of a level's StuntType; the program ends with a wrong one.
const StuntTraits& FindStunt(int type);
