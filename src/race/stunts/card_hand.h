#pragma once

#include "race/stunt_state.h"

#include <span>

// Up to five cards, which stand in the rounds of their owner's sheet.
inline constexpr int kHand = 5;

inline std::span<const StuntRound, kHand> HandOf(const StuntSheet& sheet)
{
    return std::span(sheet.rounds).first<kHand>();
}

// Two cards that follow each other are a run; the first one brings 1 point, the next one 2, and so on.
struct HandValue
{
    int cards = 0; // 2 to 14 each
    int runs = 0, suitedRuns = 0;
    bool isStraight = false, isFlush = false;
};
HandValue Evaluate(std::span<const StuntRound, kHand> hand);

// By value. Each card takes its place on the display along, from which it moves to its own.
void SortHand(StuntSheet& sheet);
// Writes what the results show of the hand.
void CountHand(StuntSheet& sheet);
// What a new card has brought, one after the other from the race clock's `time` on.
std::array<CardBonus, 7> ExplainCard(std::span<const StuntRound, kHand> hand, int suit, int value,
                                     int32_t time);
