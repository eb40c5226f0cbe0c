#pragma once

#include "app/race_records.h"
#include "core/maths.h"

#include <array>
#include <cstdint>
#include <string_view>
#include <vector>

struct HudFrame;

// What a stunt tells its displays: how far it has come, and what the driver is thrown at.
struct StuntView
{
    struct Round
    {
        float result = 0.0f; // m, or what else the event measures
        int points = 0;
        Vector2 target; // where he hit: -1 to 1 in the curling house, 0 to 1 in the goal
        bool counts = false;
        int cardSuit = 0;       // 1 hearts, 2 clubs, 3 diamonds, 4 spades; 0 without a card
        int cardValue = 0;      // 2 to 14
        float cardPlace = 0.0f; // in cards from the left
    };
    struct Score
    {
        int player = 0;
        std::array<Round, 10> rounds;
    };
    enum CardBonusKind
    {
        BONUS_NONE,
        BONUS_CARD,
        BONUS_RUN,
        BONUS_SUITED_RUN,
        BONUS_STRAIGHT,
        BONUS_FLUSH,
    };
    struct CardBonus
    {
        CardBonusKind kind = BONUS_NONE;
        int card = 0; // from 1
        int value = 0;
        int32_t time = 0;  // race clock at which it shows; 0 never
        bool isNew = true; // it has not been heard yet: the display clears it
    };
    // Of a bowling ball: 1 to 9 pins, and
    enum BallMark
    {
        NOT_THROWN = 0,
        STRIKE = 10,
        SPARE = 11,
        NOTHING = 12,
    };

    int event = 0; // a StuntType
    int round = 1, rounds = 1;
    bool showsResult = false;
    std::vector<Score> scores;

    std::array<bool, 10> pinsStanding{};
    std::array<int, 3> ballMarks{}; // of the frame
    int dartTarget = 0;             // the number of rounds 1 to 5
    std::array<int, 4> cornerValues{};
    std::array<bool, 4> cornersHit{};
    float goalie = 0.5f; // 0 to 1 across the goal
    std::array<CardBonus, 7> cardBonuses{};
    bool skipUsed = false; // a stone skips once

    float minAngle = 0.0f, maxAngle = 0.0f; // of the launch, in radians

    const Score* Find(int player) const;
};

// The angle of the launch, before it.
void DrawStuntMeter(const HudFrame& frame, Vector2 place);
// What the keys do now.
void DrawStuntControls(const HudFrame& frame, Vector2 place);
// Round, result, and a picture of the target.
void DrawStuntPanel(const HudFrame& frame);
