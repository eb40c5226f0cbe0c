/*
 * Runs whole races between LineDriver cars, once to see that eight of them finish three laps, and
 * once to see that equal races reach equal states.
 */
#include "race/race_mode.h"
#include "support/line_driver.h"
#include "support/test_race.h"

#include <gtest/gtest.h>

namespace
{
void AddField(TestRace& race, int count)
{
    for (int i = 1; i <= count; ++i)
        race.Add(std::make_unique<LineDriver>(i, 7.0f + 0.3f * static_cast<float>(i))).carIndex = (i - 1) % 5;
}
} // namespace

TEST(WholeRace, ThreeLapsOfEightCarsEndWithPlacesAndTimes)
{
    TestRace race({.level = 1, .laps = 3});
    AddField(race, 8);
    race.Start();
    // The limit of 300 s keeps a stuck field from hanging the test; IsOver() below then fails.
    while (!race.IsOver() && race.Seconds() < 300.0f)
        race.Frame();
    EXPECT_TRUE(race.IsOver());
    for (const auto& score : race.mode->Scores())
    {
        const auto& its = static_cast<const RacePlayerScore&>(*score);
        EXPECT_TRUE(its.IsDone()) << its.index;
        EXPECT_TRUE(its.IsOut() || its.GetLap() == 3) << its.index;
        EXPECT_TRUE(its.GetBestLap() > 30'000 && its.GetBestLap() < 70'000) << its.GetBestLap();
    }
}

TEST(WholeRace, RepeatsItselfBitForBit)
{
    std::vector<uint64_t> hashes;
    for (int evening = 0; evening < 2; ++evening)
    {
        TestRace race({.level = 1, .laps = 1});
        AddField(race, 8);
        // A restarted race must match a fresh one too, so two starts in each of two objects give
        // four hashes.
        for (int start = 0; start < 2; ++start)
        {
            race.Start();
            race.Run(30.0f);
            hashes.push_back(race.Hash());
        }
    }
    for (const uint64_t hash : hashes)
        EXPECT_EQ(hash, hashes.front());
}
