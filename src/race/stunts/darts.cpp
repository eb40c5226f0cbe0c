#include "core/mersenne_twister.h"
#include "race/stunt_opponents.h"
#include "race/stunts/stunt_game.h"
#include "race/stunts/stunt_games.h"

#include <array>
#include <cmath>

namespace
{
constexpr int kFields = 20, kBull = 25, kBullRound = 6;
// Rounds 1 to 5 ask for one ring: what its other fields count, and what the field that is asked for brings
constexpr std::array kRing{1, 2, 1, 3, 1}, kTargetPoints{25, 50, 25, 75, 25};

// A field of its own in each round, and the bull at last.
class Darts : public StuntGame
{
public:
    void Restart(StuntState& state) override
    {
        SharedRandom().Seed(state.seed);
        for (int& target : targets_)
            target = static_cast<int>(SharedRandom().Draw() % kFields) + 1;
    }

    void Setup(StuntThrow& now) override
    {
        now.state.dartTarget = now.state.round < kBullRound ? targets_[now.state.round - 1] : kBull;
    }

    void Simulate(const StuntState& state, StuntSheet& sheet, StuntOpponents& opponents) const override
    {
        const int drawn = static_cast<int>(std::lround(opponents.Draw(sheet.player)));
        const int ring = state.round - 1;
        int points = 0;
        if (state.round == kBullRound)
            points = drawn > kFields ? 2 * kBull : drawn > 0 ? kBull : 0;
        else if (drawn > kFields || drawn == targets_[ring])
            points = kTargetPoints[ring];
        else
            points = drawn * kRing[ring];
        sheet.rounds[ring].score = static_cast<float>(points);
    }

private:
    std::array<int, kBullRound - 1> targets_{};
};
} // namespace

constinit const StuntTraits kDarts{
    .type = STUNT_DARTS,
    .name = "Darts",
    .rounds = kBullRound,
    .caption = PHRASE_STUNT_AIM_AT,
    .great = 1000.0f,
    .make = MakeStunt<Darts>,
};
