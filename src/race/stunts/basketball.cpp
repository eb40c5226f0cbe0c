#include "race/stunt_opponents.h"
#include "race/stunts/stunt_game.h"
#include "race/stunts/stunt_games.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace
{
// Eighteen hoops, each good for one throw of the same player.
class Basketball : public StuntGame
{
public:
    // Who has no car uses up his hoops as well, by their worth.
    void Simulate(const StuntState& state, StuntSheet& sheet, StuntOpponents& opponents) const override
    {
        constexpr std::array kHoops{1, 2, 3, 2, 2, 2, 1, 2, 2, 1}; // worth 1 to 10
        constexpr int kMostTries = 100;
        StuntRound& round = sheet.rounds[state.round - 1];
        if (opponents.Fails(sheet.player))
        {
            round.score = opponents.DrawFailure();
            return;
        }
        const StuntOpponents::Thrower& thrower = opponents.Of(sheet.player);
        for (int tries = 0; tries < kMostTries; ++tries)
        {
            const float drawn = opponents.DrawSuccess(thrower.mean, thrower.deviation);
            const int worth = std::clamp(static_cast<int>(drawn + 0.5f), 0, 9);
            const auto used = std::count_if(sheet.rounds.begin(), sheet.rounds.begin() + state.round - 1,
                                            [worth](const StuntRound& before)
                                            { return std::lround(before.score) == worth; });
            round.score = drawn;
            if (used < kHoops[worth])
                return;
        }
    }
};
} // namespace

constinit const StuntTraits kBasketball{
    .type = STUNT_BASKETBALL,
    .name = "Basketball",
    .rounds = 5,
    .goalCamera = "basketBall",
    .make = MakeStunt<Basketball>,
};
