#pragma once

#include "app/phrases.h"
#include "app/race_records.h"
#include "core/maths.h"

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class StuntGame;

// What a result is counted in
enum class StuntUnit
{
    POINTS,
    METRES,
    MILLISECONDS,
    CARDS,
    PINS,
};

// What becomes of the rounds
enum class StuntTotal
{
    SUM,
    BEST,
    FASTEST, // rounds without a time don't count
};

// What tells one game from the others. Each has a row in its own file (race/stunts/).
struct StuntTraits
{
    StuntType type;
    const char* name; // of its table in Settings.Ragdoll.Launch
    int rounds = 3;
    StuntUnit unit = StuntUnit::POINTS;
    StuntTotal total = StuntTotal::SUM;
    int caption = PHRASE_STUNT_POINTS; // phrase over the round's result
    // The crowd likes a result from `great` on, and not up to `poor`. Without them the game tells it.
    float poor = 0.0f, great = 0.0f;
    // How far the camera rises over who flies high, in half turns; 0 as the database has it
    float cameraTilt = 0.0f;
    // Key in Data.Camera.GoalCameraDelay: how long after the throw is decided the goal comes into view
    const char* goalCamera = nullptr;
    std::unique_ptr<StuntGame> (*make)();
};

// One throw of one thrower; in bowling a frame of up to three.
struct StuntRound
{
    float score = 0.0f;     // in the game's unit
    bool isScored = false;  // it is final
    bool hasFailed = false; // wrecked, or never thrown

    // What displays show beside it
    bool hasHit = false;
    Vector2 hit; // -1 to 1 on a round target, 0 to 1 in a goal
    // Of a bowling ball: 1 to 9 pins, and
    enum Ball
    {
        NOT_THROWN = 0,
        STRIKE = 10,
        SPARE = 11,
        NOTHING = 12,
    };
    std::array<int, 3> balls{};
    // As the panel and the table of results write it
    std::u16string_view SignOf(int ball) const
    {
        return std::u16string_view(u" 123456789X/0").substr(balls[ball], 1);
    }
    int cardSuit = 0;       // 1 hearts, 2 clubs, 3 diamonds, 4 spades; 0 without a card
    int cardValue = 0;      // 2 to 14
    float cardPlace = 0.0f; // in the hand, in cards from the left
};

// All rounds of one player.
struct StuntSheet
{
    static constexpr int kMostRounds = 6;

    int player = 0;               // from 1
    uint32_t colour = 0xFFFFFFFF; // his, on pictures of the target
    int place = 0;                // shared by those who are alike
    int order = 0;                // from 1, without shared places
    std::array<StuntRound, kMostRounds> rounds;
    float total = 0.0f;
    int tieBreak = 0;                                // between equal totals, in the table of high scores
    int cardValues = 0, cardRuns = 0, cardSuits = 0; // what a hand of cards is made of
};

struct CardBonus
{
    enum Kind
    {
        NONE,
        CARD,
        RUN,
        SUITED_RUN,
        STRAIGHT,
        FLUSH,
    };
    Kind kind = NONE;
    int card = 0; // from 1
    int value = 0;
    int32_t time = 0; // race clock at which it shows; 0 never
};

// The one account of a stunt. The rules and the game keep it; panel, results and cameras read it.
struct StuntState
{
    const StuntTraits* traits = nullptr;
    uint32_t seed = 0; // of this run: a game adds the round's number to it, and all throwers get the same

    int round = 1, rounds = 1; // from 1
    int throwInRound = 1;      // of the same thrower
    int thrower = 1, next = 1; // players
    bool hasThrown = false;    // the thrower, in this round
    bool throwsAgain = false;  // in the same round
    bool isRoundComplete = false;
    bool showsResult = false;       // and waits for who wants to go on
    std::vector<StuntSheet> sheets; // in the order of the players

    // For the thrower's display: the last one counts.
    struct Message
    {
        int number = 0; // grows
        std::u16string title, text;
    };
    Message message;
    void Tell(std::u16string title, std::u16string text);

    // What he throws himself at
    std::array<bool, 10> pinsStanding{};
    static constexpr int kBull = 25;
    int dartTarget = 0; // the number that is asked for, or the bull
    int dartRing = 1;   // of the number, the only one that brings points: single, double or triple
    std::array<int, 4> cornerValues{};
    std::array<bool, 4> cornersHit{};
    float goalie = 0.5f; // 0 to 1 across the goal
    std::array<CardBonus, 7> cardBonuses{};
    bool skipUsed = false; // the next touch of the water is a skip

    // Where each thrower let the needle go last, at first as his lesson did. It outlives a run.
    std::array<std::optional<float>, kMaxPlayers> lastPowers;

    StuntSheet* Find(int player);
    const StuntSheet* Find(int player) const;
    StuntSheet& Thrower() { return *Find(thrower); }
    bool HasMoreRounds() const { return round < rounds; }
};
