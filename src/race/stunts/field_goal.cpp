#include "race/stunt_opponents.h"
#include "race/stunts/stunt_game.h"
#include "race/stunts/stunt_games.h"

namespace
{
// Over the bar, as soon as possible.
class FieldGoal : public StuntGame
{
public:
    void Simulate(const StuntState& state, StuntSheet& sheet, StuntOpponents& opponents) const override
    {
        constexpr float kHundredth = 10.0f; // ms
        sheet.rounds[state.round - 1].score = kHundredth * opponents.Draw(sheet.player);
    }
};
} // namespace

constinit const StuntTraits kFieldGoal{
    .type = STUNT_FIELDGOAL,
    .name = "FieldGoal",
    .unit = StuntUnit::MILLISECONDS,
    .total = StuntTotal::FASTEST,
    .caption = PHRASE_STUNT_TIME,
    .make = MakeStunt<FieldGoal>,
};
