#include "race/stunts/stunt_game.h"
#include "race/stunts/stunt_games.h"
#include "race/stunts/stunt_place.h"

#include <algorithm>

namespace
{
// Off one hill and down another. The distance at the first touch of the snow inside the side lines counts.
class SkiJump : public StuntGame
{
public:
    void Load(const StuntPlace& place) override
    {
        edge_ = place.Plane("dummy_skijump_frontright", "dummy_skijump_frontleft");
        right_ = place.Plane("dummy_skijump_backright", "dummy_skijump_frontright");
        left_ = place.Plane("dummy_skijump_frontleft", "dummy_skijump_backleft");
    }

    void Setup(StuntThrow&) override { hasLanded_ = false; }

    void OnContact(StuntThrow&, const CollisionContact& contact) override
    {
        constexpr int kRoad = 0;
        hasLanded_ = hasLanded_ || (!contact.other && contact.surface != kRoad);
    }

    void Step(StuntThrow& now) override
    {
        if (hasLanded_)
            return;
        const bool isInside = right_.HeightOf(now.to) > 0.0f && left_.HeightOf(now.to) > 0.0f;
        now.round.score = isInside ? std::max(edge_.HeightOf(now.to), 0.0f) : 0.0f;
    }

private:
    TargetPlane edge_, left_, right_;
    bool hasLanded_ = false; // in this throw
};
} // namespace

constinit const StuntTraits kSkiJump{
    .type = STUNT_SKIJUMP,
    .name = "SkiJump",
    .rounds = 2,
    .unit = StuntUnit::METRES,
    .caption = PHRASE_STUNT_LENGTH,
    .poor = 150.0f,
    .great = 250.0f,
    .make = MakeStunt<SkiJump>,
};
