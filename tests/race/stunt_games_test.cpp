#include "core/mersenne_twister.h"
#include "race/stunt_opponents.h"
#include "race/stunts/stunt_game.h"
#include "race/stunts/stunt_games.h"
#include "support/database.h"

#include <gtest/gtest.h>

namespace
{
constexpr int X = StuntRound::STRIKE, S = StuntRound::SPARE, O = StuntRound::NOTHING;

StuntState StateOf(const StuntTraits& traits)
{
    StuntState state;
    state.traits = &traits;
    state.rounds = traits.rounds;
    state.sheets.resize(2);
    state.sheets[0].player = 1;
    state.sheets[1].player = 2;
    return state;
}
} // namespace

TEST(StuntGames, BowlingAddsTheNextBallsToStrikesAndSpares)
{
    const struct
    {
        const char* what;
        std::array<std::array<int, 3>, 5> balls;
        float total;
    } cases[] = {
        {"all strikes", {{{X}, {X}, {X}, {X}, {X, X, X}}}, 150},
        {"a strike before the last frame", {{{}, {}, {}, {X}, {7, 2}}}, 10 + 9 + 9},
        {"spares", {{{7, S}, {O, S}, {4, 3}, {}, {}}}, 10 + 10 + 4 + 7},
        {"a spare at the end", {{{}, {}, {}, {}, {6, S, 5}}}, 15},
        {"after a strike a spare", {{{}, {}, {}, {}, {X, 3, S}}}, 20},
    };
    const auto game = kBowling.make();
    StuntState state = StateOf(kBowling);
    for (const auto& c : cases)
    {
        for (size_t i = 0; i < c.balls.size(); ++i)
            state.sheets[0].rounds[i].balls = c.balls[i];
        EXPECT_EQ(game->Score(state, state.sheets[0]), c.total) << c.what;
    }
}

TEST(StuntGames, TheFastestKickCountsAndNoneIsNoTime)
{
    const auto game = kFieldGoal.make();
    StuntState state = StateOf(kFieldGoal);
    state.sheets[0].rounds[1].score = 8650;
    state.sheets[0].rounds[2].score = 8420;
    EXPECT_EQ(game->Score(state, state.sheets[0]), 8420);
    EXPECT_EQ(game->Score(state, state.sheets[1]), 0);
}

// Of all fourteen, with a player who fails in every third round.
TEST(StuntGames, WhoHasNoCarReachesWhatTheGameAllows)
{
    std::string tables = "Data {}";
    for (int i = 0; i < 14; ++i)
        tables += " Data.Stunt.Stunt[" + std::to_string(i) +
                  "] { float MaxScoreSuccess = 9; float MinScoreSuccess = 2; float MaxScoreFailure = 3; "
                  "bool RoundOff = true; float Player1_Mean = 7; float Player1_StDev = 3; float "
                  "Player1_FailProb = 0.3 }";
    const TestDatabase database(tables);
    SharedRandom().Seed(7);
    for (const StuntTraits* traits : kStunts)
    {
        const auto game = traits->make();
        StuntOpponents opponents(traits->type);
        float best = 0.0f;
        for (int event = 0; event < 50; ++event)
        {
            StuntState state = StateOf(*traits);
            game->Restart(state);
            StuntSheet& sheet = state.sheets[1];
            std::vector<std::pair<int, int>> cards;
            for (; state.round <= state.rounds; ++state.round)
            {
                game->Simulate(state, sheet, opponents);
                const StuntRound& round = sheet.rounds[state.round - 1];
                EXPECT_EQ(std::ranges::count(cards, std::pair(round.cardSuit, round.cardValue)), 0)
                    << traits->name;
                if (round.cardSuit)
                    cards.emplace_back(round.cardSuit, round.cardValue);
            }
            EXPECT_EQ(cards.size(), traits->unit == StuntUnit::CARDS ? 5u : 0u);
            best = std::max(best, game->Score(state, sheet));
        }
        if (traits->unit == StuntUnit::CARDS)
            continue;
        EXPECT_GT(best, 8.0f) << traits->name;
        EXPECT_LE(best, traits->unit == StuntUnit::PINS           ? 150.0f
                        : traits->unit == StuntUnit::MILLISECONDS ? 90.0f
                                                                  : 250.0f)
            << traits->name;
    }
}
