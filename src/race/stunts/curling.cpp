#include "camera/camera_tracker.h"
#include "core/format_text.h"
#include "physics/physics_world.h"
#include "race/stunts/round_target.h"
#include "race/stunts/stunt_game.h"
#include "race/stunts/stunt_games.h"
#include "race/stunts/stunt_place.h"
#include "vehicle/car.h"
#include "vehicle/player.h"
#include "world/dynamic_object.h"
#include "world/race_track.h"

#include <array>
#include <optional>

namespace
{
bool LiesStill(Ragdoll& driver)
{
    constexpr float kStill = 0.1f, kBodies = RAGDOLL_SEGMENTS; // m/s
    Vector3 sum;
    for (int i = 0; i < RAGDOLL_SEGMENTS; ++i)
        sum += driver.Body(RagdollSegment(i)).linearVelocity;
    return Length(sum) < kStill * kBodies;
}

// The driver slides into a house painted on ice. From the next throw on a stone lies where he came to rest,
// and whoever pushes it changes what its owner has.
class Curling : public StuntGame
{
public:
    void Load(const StuntPlace& place) override
    {
        house_ = RoundTarget(place, "dummy_curling_center", "dummy_curling_edge");
        for (int player = 0; player < kMaxPlayers; ++player)
            for (int round = 0; round < kRounds; ++round)
                stones_[player][round] =
                    place.Prop(FormatText("dyn_curling_disk_%c_%02d", 'a' + player, round));
    }

    void Restart(StuntState&) override { run_ = {}; }

    void Setup(StuntThrow& now) override
    {
        ForEachStone(now, [&now](DynamicObject& stone, const Vector3& place, StuntRound&)
                     { Lay(now, stone, place); });
    }

    // They slide on when the thrower has his points already.
    void Move(StuntThrow& now) override
    {
        ForEachStone(now,
                     [this](const DynamicObject& stone, Vector3& place, StuntRound& round)
                     {
                         place = stone.body.Position();
                         house_.Score(place, round);
                     });
    }

    void Step(StuntThrow& now) override
    {
        house_.Score(now.to, now.round);
        now.showsGoal = LiesStill(now.player.car->driver);
    }

    void OnScored(StuntThrow& now) override
    {
        if (!now.round.hasFailed)
            run_.places[now.sheet.player - 1][now.state.round - 1] = now.to;
        house_.TellMiss(now.state, now.round);
    }

private:
    static constexpr int kRounds = 3;

    // All that lie on the ice. This round's is the thrower himself.
    template <typename Action> void ForEachStone(StuntThrow& now, Action action)
    {
        for (StuntSheet& sheet : now.state.sheets)
            for (int round = 0; round < kRounds; ++round)
            {
                std::optional<Vector3>& place = run_.places[sheet.player - 1][round];
                DynamicObject* stone = stones_[sheet.player - 1][round];
                if (place && stone && &sheet.rounds[round] != &now.round)
                    action(*stone, *place, sheet.rounds[round]);
            }
    }

    // It settles by itself.
    static void Lay(const StuntThrow& now, DynamicObject& stone, const Vector3& place)
    {
        constexpr float kSearch = 4.0f; // m
        const float ground = GroundHeightBelow(now.player.track, place, kSearch).value_or(place.y);
        Matrix4 pose = stone.placement.matrix;
        pose.SetTranslation({place.x, ground + stone.body.shape->box.half.y, place.z});
        now.Put(stone, pose);
        now.player.car->world->EnableBody(stone.body);
    }

    RoundTarget house_;
    std::array<std::array<DynamicObject*, kRounds>, kMaxPlayers> stones_{}; // null where the stage has none
    struct Run
    {
        std::array<std::array<std::optional<Vector3>, kRounds>, kMaxPlayers> places;
    };
    Run run_;
};
} // namespace

constinit const StuntTraits kCurling{
    .type = STUNT_CURLING,
    .name = "Curling",
    .poor = 15.0f,
    .great = 60.0f,
    .make = MakeStunt<Curling>,
};
