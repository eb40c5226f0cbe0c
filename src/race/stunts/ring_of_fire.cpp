#include "app/phrases.h"
#include "app/translator.h"
#include "core/mapped_property.h"
#include "core/wide_text.h"
#include "race/stunts/stunt_game.h"
#include "race/stunts/stunt_games.h"
#include "race/stunts/stunt_place.h"
#include "world/car_effects.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace
{
// Through ten burning rings in turn, then into the water. The centre of a ring is worth more.
class RingOfFire : public StuntGame
{
public:
    void Load(const StuntPlace& place) override
    {
        for (size_t i = 0; i < rings_.size(); ++i)
        {
            const std::string ring = std::string("dummy_ring") + static_cast<char>('a' + i);
            rings_[i] = place.Disc(ring + "_center", ring + "_edge");
        }
        const MappedTable table("Settings.Stunt", kSettings, &settings_);
    }

    void Restart(StuntState&) override { throw_ = {}; }
    void Setup(StuntThrow&) override { throw_ = {}; }

    // Steam keeps rising after the score is final.
    void Move(StuntThrow& now) override
    {
        constexpr int kSteamTime = 2000; // ms
        if (throw_.hasCooled && now.clock < throw_.cooledAt + kSteamTime)
            EmitVapor(throw_.coolPlace);
    }

    void Step(StuntThrow& now) override
    {
        for (size_t i = 0; i < rings_.size(); ++i)
        {
            Vector3 where;
            if (!throw_.passed[i] && rings_[i].Crosses(now.from, now.to, where))
                PassRing(now, i, Length(where - rings_[i].centre) / rings_[i].radius);
        }
        constexpr float kWet = -0.5f; // m; the water's surface is at 0
        if (!throw_.hasCooled && now.from.y < kWet)
            CoolDown(now);
    }

private:
    void PassRing(StuntThrow& now, size_t ring, float fromMiddle)
    {
        throw_.passed[ring] = true;
        const int points =
            settings_.ringPoints +
            static_cast<int>(std::ceil((1.0f - fromMiddle) * static_cast<float>(settings_.bonusPoints)));
        now.round.score += static_cast<float>(points);
        const auto rings = std::ranges::count(throw_.passed, true);
        now.state.Tell(
            FormatWide(u"+%d %s", points, Translator::Lookup(PHRASE_SCORE_POINTS)),
            FormatWide(u"%d %s", rings, Translator::Lookup(rings == 1 ? PHRASE_HIT_RING : PHRASE_HIT_RINGS)));
        Post(ring == 0 ? EVENT_CROWD_GREAT : EVENT_CROWD_GOOD);
        Post(EVENT_SOUND_RING_PASSED);
    }

    void CoolDown(StuntThrow& now)
    {
        throw_.hasCooled = true;
        throw_.cooledAt = now.clock;
        throw_.coolPlace = {now.from.x, 0, now.from.z};
        now.round.score += static_cast<float>(settings_.cooldownBonus);
        TellPoints(now.state, settings_.cooldownBonus, PHRASE_HIT_COOLED_DOWN);
        Post(EVENT_SOUND_COOL_DOWN);
    }

    struct Settings
    {
        int ringPoints = 0, bonusPoints = 0; // for passing through, and on top for the exact centre
        int cooldownBonus = 0;
    };
    static const MappedProperty kSettings[];
    struct Throw
    {
        std::array<bool, 10> passed{};
        bool hasCooled = false;
        int32_t cooledAt = 0;
        Vector3 coolPlace;
    };

    Settings settings_;
    std::array<TargetDisc, 10> rings_;
    Throw throw_;
};

const MappedProperty RingOfFire::kSettings[] = {
    Mapped("RingOfFireRingPoints", &Settings::ringPoints),
    Mapped("RingOfFireBonusPoints", &Settings::bonusPoints),
    Mapped("RingOfFireCooldownBonus", &Settings::cooldownBonus),
    kMappedEnd,
};
} // namespace

constinit const StuntTraits kRingOfFire{
    .type = STUNT_RINGOFFIRE,
    .name = "RingOfFire",
    .total = StuntTotal::BEST,
    .cameraTilt = 0.05f, // the next ring is ahead, not below
    .make = MakeStunt<RingOfFire>,
};
