#include "race/stunts/round_target.h"
#include "race/stunts/stunt_game.h"
#include "race/stunts/stunt_games.h"
#include "race/stunts/stunt_place.h"

namespace
{
// A target painted on straw, where the driver stays where they land.
class Bullseye : public StuntGame
{
public:
    void Load(const StuntPlace& place) override
    {
        target_ = RoundTarget(place, "dummy_bullseye_center", "dummy_bullseye_edge");
    }
    void Step(StuntThrow& now) override { target_.Score(now.to, now.round); }
    void OnScored(StuntThrow& now) override { target_.TellMiss(now.state, now.round); }

private:
    RoundTarget target_;
};
} // namespace

constinit const StuntTraits kBullseye{
    .type = STUNT_BULLSEYE,
    .name = "Bullseye",
    .poor = 15.0f,
    .great = 60.0f,
    .make = MakeStunt<Bullseye>,
};
