/*
 * Prepares cups from script, feeds race results into the cup manager and reads back locks,
 * branches, points and positions. Some questions go through the scripts and some straight to the
 * C++ object, and both see the same state. Each test prepares a cup before it records a race.
 */
#include "app/race_records.h"
#include "career_world.h"
#include "support/scripts.h"

#include <gtest/gtest.h>

namespace
{
// Results come back as text, so numbers and booleans are compared with strings, and 18 joined to
// 18 reads 1818.
std::string Evaluate(const std::string& expression)
{
    return scripts::Evaluate(CareerRun::Scripts(), expression);
}

// The first of three drivers finishes in this place, the others in order.
void Race(int place)
{
    constexpr int kPoints[] = {10, 8, 6};
    PostRace results;
    for (int driver = 0, other = 1; driver < 3; ++driver)
    {
        // Skips the place that the first driver took: for place 2 the others get 1 and 3, for
        // place 1 they get 2 and 3.
        other += other == place;
        const int position = driver == 0 ? place : other++;
        results.playerPosition[driver] = position;
        results.racePoints[driver] = kPoints[position - 1];
    }
    GetCupManager()->numDrivers = 3;
    GetCupManager()->RecordRaceResult(results);
}
} // namespace

TEST(Cup, UnlocksRaceByRaceAndBranches)
{
    CareerWorld world;
    scripts::Execute(CareerRun::Scripts(), R"(
        Levels = { { Name = "Hill" } }
        CupManager:PrepareFromScript { Name = "Fork", AIUpgradeLevel = 0.5, Races = {
            { Level = 1, Laps = 2, NextIndex = { 2, 3 } }, { Level = 1, NextIndex = 0, AIUpgradeLevel = 0 }, { Level = 7 } } }
    )");
    CupManager& cups = *GetCupManager();
    // Race 3 has a level that is not in Levels and race 4 does not exist; each gives a question
    // mark.
    EXPECT_EQ(cups.GetRaceName(1) + cups.GetRaceName(3) + cups.GetRaceName(4), "Hill??");
    EXPECT_EQ(cups.GetRaceAIUpgradeLevel(1), 0.5f);
    // An explicit 0 in a race wins over the cup's 0.5, so 0 may not be taken for a value left out.
    EXPECT_EQ(cups.GetRaceAIUpgradeLevel(2), 0.0f);
    EXPECT_EQ(Evaluate("CupManager:IsRaceLocked(2) and CupManager:IsRaceLocked(3)"), "true");
    // The argument counts branches from 0, while races count from 1: branch 1 of { 2, 3 } is race
    // 3.
    EXPECT_EQ(Evaluate("CupManager:GetNextRaceIndex(1)"), "3");

    Race(2);
    EXPECT_EQ(Evaluate("CupManager:IsRaceLocked(2) or CupManager:IsRaceLocked(3)"), "false");
    EXPECT_EQ(Evaluate("CupManager:IsCupFinished()"), "false");
    EXPECT_TRUE(cups.AdvanceRace(1));
    EXPECT_EQ(Evaluate("CupManager:GetCurrentRaceIndex()"), "3");
    Race(1);
    // Race 3 has no successor, which ends the cup although race 2 was never driven.
    EXPECT_EQ(Evaluate("CupManager:IsCupFinished()"), "true");

    // 8 + 10 points against 10 + 8, and 6 + 6.
    EXPECT_EQ(Evaluate("CupManager:GetCupPoints(0) .. CupManager:GetCupPoints(1)"), "1818");
    EXPECT_EQ(Evaluate("CupManager:GetCupPosition(0) .. CupManager:GetCupPosition(1)"), "11");
    // Two drivers share first place, so the next one is third, not second.
    EXPECT_EQ(Evaluate("CupManager:GetCupPosition(2) .. CupManager:GetRacePosition(0, 1)"), "32");
    EXPECT_EQ(Evaluate("CupManager:IsCupPositionVisible(2)"), "false");
    EXPECT_EQ(cups.standings[0].driver, 0);
}

TEST(Cup, StaysWithinItsTwelveRaces)
{
    CareerWorld world;
    scripts::Execute(CareerRun::Scripts(), R"(
        local races = {}
        for i = 1, 20 do races[i] = { Level = 1 } end
        races[1].NextIndex = { 13, -1 }
        CupManager:PrepareFromScript { Races = races }
    )");
    EXPECT_EQ(Evaluate("CupManager:GetCupSize()"), "12");
    EXPECT_EQ(Evaluate("CupManager:IsCupFinished()"), "false"); // not started
    // 13 and -1 lie outside races 1 to 12 and count as no next race, so a single result finishes
    // this cup.
    EXPECT_EQ(Evaluate("CupManager:GetNextRaceIndex(0) + CupManager:GetNextRaceIndex(1)"), "0");
    EXPECT_EQ(Evaluate("CupManager:GetCupPoints(9) + CupManager:GetRacePosition(-1, 1)"), "0");
    Race(1);
    EXPECT_EQ(Evaluate("CupManager:IsCupFinished()"), "true");
}

TEST(Cup, WaitsWhileAnotherCupIsPlayed)
{
    CareerWorld world;
    const auto prepare = [](const char* name)
    {
        scripts::Execute(CareerRun::Scripts(), std::string("CupManager:PrepareFromScript { Name = '") + name +
                                                   "', Races = { { Level = 1 }, { Level = 1 } } }");
    };
    CupManager& cups = *GetCupManager();
    cups.TakeUp(CupManager::kCareer);
    prepare("Theirs");
    Race(1);
    scripts::Execute(CareerRun::Scripts(), "CupManager:TakeUp('Mine')");
    EXPECT_FALSE(cups.IsActive());
    EXPECT_EQ(cups.GetCupPosition(7), 1) << "nobody has points";
    prepare("Mine");
    // Mine is already the current cup, so taking it up again must leave it as it is.
    cups.TakeUp("Mine");
    Race(2);

    cups.TakeUp(CupManager::kCareer);
    EXPECT_EQ(cups.name, "Theirs");
    EXPECT_EQ(cups.GetCupPoints(0), 10);
    EXPECT_FALSE(cups.IsFinished());
    // Clears the career's cup alone; the one put aside under Mine keeps its 8 points.
    cups.Clear();
    cups.TakeUp("Mine");
    EXPECT_EQ(cups.name, "Mine");
    EXPECT_EQ(cups.GetCupPoints(0), 8);
}
