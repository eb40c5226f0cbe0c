#include "game/game_world.h"
#include "support/counting_device.h"
#include "vehicle/car.h"

#include <gtest/gtest.h>

namespace
{
// The whole game with its own data, as its player has it, but without a window.
struct EventTest : testing::Test
{
    CountingDevice device;
    GameWorld world{GameWorld::WHOLE};
    GameFlow& flow = *world.flow;

    void Run(int passes)
    {
        for (int pass = 0; pass < passes; ++pass)
            world.RunPass();
    }
};
} // namespace

TEST_F(EventTest, CanBeLeftAndRestartedAndPausedInEveryPhase)
{
    world.Next() = {.mode = GM_SINGLE_RACE, .level = GameWorld::kRace, .laps = 1};
    world.EnterRace();
    EventManager& events = *GetEventManager();
    const auto press = [&] { events.PostEvent({.id = EVENT_PAUSE_PRESSED, .arg = CONTROL_PAUSE}); };
    for (int round = 0; round < 100; ++round)
    {
        const int phase = round % 5;
        if (phase > 0)
            press(); // the countdown
        Run(phase > 1 ? 330 : 20);
        if (phase > 2)
        {
            press(); // a pause
            Run(5);
            EXPECT_TRUE(GetRaceStatus().paused);
        }
        if (phase > 3)
        {
            press();
            Run(5);
            EXPECT_FALSE(GetRaceStatus().paused);
        }
        events.PostEvent({.id = EVENT_RACE_RESTART});
        Run(3);
        EXPECT_EQ(GetRaceStatus().clock, -3000) << round;
        EXPECT_FALSE(GetRaceStatus().paused);
    }
    world.BackToMenus();
}
