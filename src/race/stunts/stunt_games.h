#pragma once

#include "race/stunt_state.h"

// Every game's row, defined in its own file.
extern const StuntTraits kCurling, kBullseye, kHighJump, kStoneSkipping, kRingOfFire, kDarts, kBreakdown,
    kRoyalFlush, kSkiJump, kFieldGoal, kBowling, kBasketball, kBaseball, kSoccer;

constexpr const StuntTraits* kStunts[] = {
    &kCurling,    &kBullseye, &kHighJump,  &kStoneSkipping, &kRingOfFire, &kDarts,    &kBreakdown,
    &kRoyalFlush, &kSkiJump,  &kFieldGoal, &kBowling,       &kBasketball, &kBaseball, &kSoccer,
};

// The row for a level's StuntType. An unknown one is a fatal error.
const StuntTraits& FindStunt(int type);
