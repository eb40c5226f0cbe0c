#pragma once

#include "race/stunt_state.h"

#include <span>

// Up to five cards, one in each round of the player's sheet.
inline constexpr int kHand = 5;

inline std::span<const StuntRound, kHand> HandOf(const StuntSheet& sheet)
{
    return std::span(sheet.rounds).first<kHand>();
}

// Two cards with consecutive values are a run. The first run brings 1 point, the next 2, and so on.
struct HandValue
{
    int cards = 0; // 2 to 14 each
    int runs = 0, suitedRuns = 0;
    bool isStraight = false, isFlush = false;
};
HandValue Evaluate(std::span<const StuntRound, kHand> hand);

// Sorts by value. Each card keeps its place on the display, from which it slides to the new one.
void SortHand(StuntSheet& sheet);
// Fills in the parts of the hand's score for the results.
void CountHand(StuntSheet& sheet);
// Everything a new card scored, shown one after the other from race clock `time`.
std::array<CardBonus, 7> ExplainCard(std::span<const StuntRound, kHand> hand, int suit, int value,
                                     int32_t time);
