#pragma once

#include "app/race_records.h"

#include <array>
#include <vector>

// What a stunt event has for its table of results.
struct StuntResults
{
    static constexpr int kMaxRounds = 6;

    struct Round
    {
        bool played = false;
        float result = 0.0f; // metres
        int points = 0;      // or milliseconds
        // Of each ball of a bowling frame: 0 not thrown, 1 to 9 pins, 10 a strike, 11 a spare,
        // 12 thrown past all of them
        std::array<int, 3> balls{};
    };
    struct Row
    {
        int record = 0; // of the player
        int place = 0;
        std::array<Round, kMaxRounds> rounds;
        float distance = 0.0f;                           // his total, in metres
        int total = 0;                                   // or in points
        int cardValues = 0, cardRuns = 0, cardSuits = 0; // what a hand of cards is made of
    };

    int round = 1, rounds = 1;
    bool roundIsComplete = false;
    bool hasThrown = false;  // the one whose turn it is
    int thrower = 0;         // his record
    int next = 0;            // and that of who throws after him
    bool lowestWins = false; // the best round counts, and not their sum
    std::vector<Row> rows;   // the best first
};
