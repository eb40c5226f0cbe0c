#include "app/event_manager.h"
#include "race/explosion_bloom.h"
#include "race/race_session.h"
#include "render/camera_node.h"
#include "support/database.h"
#include "vehicle/car.h"
#include "vehicle/player.h"
#include "world/explosion.h"

#include <gtest/gtest.h>

#include <map>

namespace
{
class Explosions : public ::testing::Test
{
protected:
    // How much of the track's own bloom is left in each view, with one camera at the explosion and one 25 m
    // away.
    std::pair<float, float> TrackShares(int timeMs)
    {
        CameraNode cameras[2];
        cameras[1].world.SetTranslation({0, 0, 25});
        const RaceView views[] = {{.camera = &cameras[0]}, {.camera = &cameras[1]}};
        BloomRecord records[2];
        bloom_.Update(views, kTrack, records, timeMs);
        for (const BloomRecord& record : records)
        {
            // The explosion's own colour is red with a scale of 4.
            const float share = record.colour.y;
            EXPECT_NEAR(record.colour.x, 1 - share, 1e-5f);
            EXPECT_NEAR(record.scale, 4 - 2 * share, 1e-5f);
            EXPECT_NEAR(record.intensity, share == 1 ? 0.5f : 1.0f, 1e-5f);
            EXPECT_FALSE(record.ofColours);
        }
        return {records[0].colour.y, records[1].colour.y};
    }

    static constexpr BloomRecord kTrack{{0, 1, 0, 1}, 0.3f, 2, 0.5f, false};
    TestDatabase database_{R"(Settings { RaceDamage {} DerbyDamage {} }
        Data.Physics.TireDynamics {}
    Data.Effect.ExplosionBloom {
        float Radius = 50; float DurationMs = 1000; float CameraShakeScale = 0.5
        vector4 BloomColor = 1 0 0 1; float BloomTolerance = 0.1; float BloomScale = 4
    })"};
    ExplosionBloom bloom_;
};
} // namespace

TEST_F(Explosions, LightUpTheViewsNearThem)
{
    EXPECT_EQ(TrackShares(5000), std::pair(1.0f, 1.0f));
    ExplosionListener({}, 1);
    auto [near, far] = TrackShares(5250);
    EXPECT_NEAR(near, 0.0625f, 1e-5f);  // (1 - 3/4)^2
    EXPECT_NEAR(far, 0.390625f, 1e-5f); // half as bright
    ExplosionListener({}, 1);           // at 5250 ms
    EXPECT_EQ(TrackShares(5250).first, 0) << "together no brighter than one";
    EXPECT_NEAR(TrackShares(6000).first, 0.5625f, 1e-5f) << "the first is over";
    EXPECT_EQ(TrackShares(6250), std::pair(1.0f, 1.0f));
    ExplosionListener({}, 1);
    EXPECT_EQ(TrackShares(10), std::pair(1.0f, 1.0f)) << "a new race restarts the clock";
}

TEST_F(Explosions, ShakeTheCamerasOfCarsAround)
{
    AcquireEventManager();
    std::map<int, float> shakes;
    const EventCallback note = [](const GameEvent* event, void* user)
    {
        if (event->id == EVENT_PLAYER_IMPACT)
            (*static_cast<std::map<int, float>*>(user))[event->arg] = event->FloatData();
    };
    GetEventManager()->AddListener(note, EVENTTYPE_PLAYER, &shakes);
    RaceStatus status;
    RaceSession race({}, status);
    for (int i = 0; i < 4; ++i)
    {
        auto player = std::make_unique<Player>(i + 1);
        if (i < 3) // the last has no car
            player->car = std::make_unique<Car>(*player, CarParams{});
        race.AddPlayer(std::move(player), true);
    }
    race.GetPlayer(1)->car->body.pose.SetTranslation({30, 0, 0});
    race.GetPlayer(2)->car->body.pose.SetTranslation({0, 0, 60});
    for (int i = 0; i < 6; ++i) // even when there are more than can glow
        ExplosionListener({}, static_cast<float>(i + 1));
    GetEventManager()->Dispatch(10);
    EXPECT_EQ(shakes.size(), 2);
    EXPECT_FLOAT_EQ(shakes[1], 3.0f);
    EXPECT_FLOAT_EQ(shakes[2], 1.2f);
    ReleaseEventManager();
}
