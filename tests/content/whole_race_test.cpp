#include "race/race_mode.h"
#include "support/line_driver.h"
#include "support/race_run.h"

#include <gtest/gtest.h>

#include <chrono>

namespace
{
void AddField(RaceRun& race, int count)
{
    for (int i = 1; i <= count; ++i)
        race.Add(std::make_unique<LineDriver>(i, 7.0f + 0.3f * static_cast<float>(i))).carIndex = (i - 1) % 5;
}
} // namespace

TEST(WholeRace, ThreeLapsOfEightCarsEndWithPlacesAndTimes)
{
    RaceRun race({.level = 1, .laps = 3});
    AddField(race, 8);
    race.Start();
    const auto start = std::chrono::steady_clock::now();
    while (!race.IsOver() && race.Seconds() < 300.0f)
        race.Frame();
    const std::chrono::duration<float> took = std::chrono::steady_clock::now() - start;
    std::printf("%.1f s of race in %.2f s: %.4f\n", race.Seconds(), took.count(), took.count() / race.Seconds());
    EXPECT_TRUE(race.IsOver());
    for (const auto& score : race.mode->Scores())
    {
        const auto& its = static_cast<const RacePlayerScore&>(*score);
        std::printf("%d. player %d: %.2f s, best lap %.2f s, lap %d\n", its.position, its.index + 1,
                    its.GetFinishValue() * 0.001f, its.GetBestLap() * 0.001f, its.GetLap());
        EXPECT_TRUE(its.IsFinished());
    }
}

TEST(WholeRace, RepeatsItselfBitForBit)
{
    std::vector<uint64_t> hashes;
    for (int evening = 0; evening < 2; ++evening)
    {
        RaceRun race({.level = 1, .laps = 1});
        AddField(race, 8);
        for (int start = 0; start < 2; ++start)
        {
            race.Start();
            race.Run(20.0f);
            hashes.push_back(race.Hash());
        }
    }
    for (const uint64_t hash : hashes)
        EXPECT_EQ(hash, hashes.front());
}
