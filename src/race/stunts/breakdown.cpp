#include "core/format_text.h"
#include "core/mapped_property.h"
#include "core/wide_text.h"
#include "race/stunts/stunt_game.h"
#include "race/stunts/stunt_games.h"
#include "race/stunts/stunt_place.h"
#include "vehicle/car.h"
#include "vehicle/player.h"
#include "world/dynamic_object.h"

#include <algorithm>
#include <array>
#include <utility>

namespace
{
constexpr uint16_t kBelt = 44; // surface number

// A conveyor belt carries the driver through panes of glass. Each counts once, and the last are worth most.
class Breakdown : public StuntGame
{
public:
    void Load(const StuntPlace& place) override
    {
        static const MappedProperty kSettings[] = {
            Mapped("ConveyerStrength", &Breakdown::push_), Mapped("ConveyerLiftStrength", &Breakdown::lift_),
            Mapped("ConveyerRestoreTime", &Breakdown::restoreTime_), kMappedEnd};
        const MappedTable table("Settings.Stunt", kSettings, this); // read once
        for (size_t i = 0; i < panes_.size(); ++i)
            panes_[i] = &place.NeededProp(FormatText("dyn_pane_%02zu", i + 1)).body;
    }

    void Setup(StuntThrow&) override { throw_ = {}; }

    void OnContact(StuntThrow& now, const CollisionContact& contact) override
    {
        if (!contact.other && contact.surface == kBelt)
            Carry(now, contact.normal);
        const auto pane = std::ranges::find(panes_, contact.other);
        if (pane != panes_.end() && !std::exchange(throw_.isBroken[pane - panes_.begin()], true))
            Count(now, **pane);
    }

private:
    // The push depends on the time since the last one, so it does not matter how many steps touch the belt.
    void Carry(StuntThrow& now, const Vector3& up)
    {
        const float share =
            std::min(static_cast<float>(now.clock - throw_.pushedAt) * 0.001f / restoreTime_, 1.0f);
        throw_.pushedAt = now.clock;
        const Vector3 push = share * (push_ * Cross({1, 0, 0}, up) + lift_ * up);
        for (int i = 0; i < RAGDOLL_SEGMENTS; ++i)
            now.player.car->driver.Body(RagdollSegment(i)).linearVelocity += push;
    }

    static void Count(StuntThrow& now, const RigidBody& pane)
    {
        constexpr int kWorthNothing = 505; // minus a pane's bonus type gives its points
        const int points = kWorthNothing - pane.bonusType;
        now.round.score += static_cast<float>(points);
        now.state.Tell({}, FormatWide(u"+%d", points));
    }

    float push_ = 20.0f, lift_ = 5.0f; // m/s, along the belt and away from it
    float restoreTime_ = 0.1f;         // s
    std::array<const RigidBody*, 15> panes_{};
    struct Throw
    {
        std::array<bool, 15> isBroken{};
        int32_t pushedAt = 0;
    };
    Throw throw_;
};
} // namespace

constinit const StuntTraits kBreakdown{
    .type = STUNT_BREAKDOWN,
    .name = "Breakdown",
    .make = MakeStunt<Breakdown>,
};
