#include "game/frame_timer.h"

#include <gtest/gtest.h>

#include <vector>

namespace
{
uint64_t testTime = 0;

struct Pass
{
    uint32_t frameMs;
    bool due;
    uint32_t gameMs;
    uint32_t realMs;
};

struct Case
{
    const char* name;
    int slow, fast;
    std::vector<Pass> passes;
};
} // namespace

TEST(FrameTimer, AdvancesInWholeStepsAndCarriesTheRest)
{
    const Case cases[] = {
        {"short frames add up",
         0,
         0,
         {{3, false, 0, 0}, {3, false, 0, 0}, {3, false, 0, 0}, {3, true, 10, 10}}},
        {"a long frame", 0, 0, {{35, true, 30, 30}, {5, true, 10, 10}}},
        {"half speed", 1, 0, {{35, true, 10, 20}, {5, true, 10, 20}}},
        {"double speed", 0, 1, {{5, true, 10, 5}, {12, true, 20, 10}}},
        {"a stopped process", 0, 0, {{20, true, 20, 20}, {30'000, true, 10, 10}, {20, true, 20, 20}}},
        {"a very slow machine", 0, 0, {{700, true, 10, 10}, {700, true, 500, 500}, {700, true, 500, 500}}},
    };
    Timer::SetClock([] { return testTime; });
    for (const Case& c : cases)
    {
        FrameTimer timer;
        timer.Reset();
        timer.SetShifts(c.slow, c.fast);
        for (const Pass& pass : c.passes)
        {
            testTime += pass.frameMs * 1'000'000ull;
            ASSERT_EQ(timer.Update(), pass.due) << c.name;
            if (!pass.due)
                continue;
            EXPECT_EQ(timer.GameStepMs(), pass.gameMs) << c.name;
            EXPECT_EQ(timer.RealStepMs(), pass.realMs) << c.name;
        }
    }
    Timer::SetClock(nullptr);
}

TEST(FrameTimer, CountsFixedFramesWhileRecording)
{
    FrameTimer timer;
    timer.Reset();
    timer.SetFixedFrameMs(1000 / 25);
    for (int i = 0; i < 5; ++i)
    {
        ASSERT_TRUE(timer.Update());
        EXPECT_EQ(timer.GameStepMs(), 40u);
    }
}
