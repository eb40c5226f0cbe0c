/*
 * Checks that time is not lost to rounding, in a millisecond timer and in a frame time averaged
 * over eight frames. The fixture makes the timer read testTime, a nanosecond count that the tests
 * advance by hand.
 */
#include "core/timer.h"

#include <gtest/gtest.h>

namespace
{
uint64_t testTime = 0;

class TimerTest : public testing::Test
{
protected:
    void SetUp() override
    {
        testTime = 1'000'000'000;
        Timer::SetClock([] { return testTime; });
    }
    void TearDown() override { Timer::SetClock(nullptr); }
};
} // namespace

TEST_F(TimerTest, CarriesFractionsOfAMillisecond)
{
    Timer timer;
    for (int i = 0; i < 1000; ++i)
    {
        // This is 0.4 ms: rounding down at each tick would leave the total at 0.
        testTime += 400'000;
        timer.Tick();
    }
    EXPECT_EQ(timer.TotalMs(), 400u);
}

TEST_F(TimerTest, AveragesEightFramesAndCarriesTheRest)
{
    FrameTimeAverage average;
    average.Reset();
    const auto frame = [&](int ms)
    {
        testTime += ms * 1'000'000ull;
        return average.Tick();
    };
    for (int i = 0; i < 8; ++i)
        EXPECT_EQ(frame(16), 16u);
    // The last eight frames sum to 7 * 16 + 17 = 129, which is 16 with one eighth left over.
    EXPECT_EQ(frame(17), 16u);
    // The leftover eighths add up to a whole millisecond: no time is lost.
    uint32_t total = 0;
    for (int i = 0; i < 80; ++i)
        total += frame(17);
    EXPECT_NEAR(total, 80 * 17, 8);
}
