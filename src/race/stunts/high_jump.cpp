#include "race/stunts/stunt_game.h"
#include "race/stunts/stunt_games.h"
#include "race/stunts/stunt_place.h"

namespace
{
// Over a band between two masts: it counts where he crosses it, above the foot of the right one.
class HighJump : public StuntGame
{
public:
    void Load(const StuntPlace& place) override
    {
        bar_ = place.Plane("dummy_highjump_topleft", "dummy_highjump_bottomright");
        foot_ = place.Mark("dummy_highjump_bottomright").y;
    }

    void Step(StuntThrow& now) override
    {
        Vector3 crossing;
        now.hasLanded = now.showsGoal = bar_.Crosses(now.from, now.to, crossing);
        now.round.score = (now.hasLanded ? crossing.y : now.to.y) - foot_;
    }

    void OnRest(StuntThrow& now) override { now.round.score = 0.0f; } // before the bar

private:
    TargetPlane bar_;
    float foot_ = 0.0f;
};
} // namespace

constinit const StuntTraits kHighJump{
    .type = STUNT_HIGHJUMP,
    .name = "HighJump",
    .unit = StuntUnit::METRES,
    .total = StuntTotal::BEST,
    .caption = PHRASE_STUNT_HEIGHT,
    .poor = 30.0f,
    .great = 70.0f,
    .cameraTilt = 0.05f, // he flies towards the bands, and not down to a target
    .goalCamera = "highJump",
    .make = MakeStunt<HighJump>,
};
