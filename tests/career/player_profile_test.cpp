#include "career_world.h"
#include "support/scripts.h"

#include <gtest/gtest.h>

// A new career, and what scripts do to it, line by line.
TEST(PlayerProfile, AnswersScripts)
{
    CareerWorld world;
    const std::pair<const char*, const char*> lines[] = {
        {"GetMoney()", "5000"},
        {"GetActiveCar()", "-1"},
        {"IsCarSelected()", "false"},
        {"IsClassLocked(3)", "false"},
        {"IsClassLocked(4)", "true"},
        {"IsCupLocked(1, 1)", "false"},
        {"GetCupPosition(1, 1)", "255"},
        {"IsCupLocked(1, 2)", "true"},
        {"IsSubClassLocked(1, 2)", "true"},
        {"GetNumTotalLevels()", "9"},

        {"SetCupLocked(1, 2, nil)", "nil"},
        {"IsLevelLocked(2)", "false"},
        {"SetEventPosition(1, 1, 3)", "nil"},
        {"GetLevelPosition(3)", "3"},
        {"SetActiveEvent(3)", "nil"},
        {"GetActiveEvent()", "3"},
        {"GetActiveCup()", "0"},
        {"SetActiveEvent(0)", "nil"},
        {"GetActiveCup()", "0"},
        {"SetGender(300)", "nil"},
        {"GetGender()", "44"},

        // Whatever does not exist is locked and cannot be changed.
        {"GetCupPosition(0, 1)", "255"},
        {"SetCupPosition(5, 1, 1)", "nil"},
        {"IsCupLocked(1, 3)", "true"},
        {"GetNumCups(0)", "0"},
        {"IsClassLocked(0)", "true"},
        {"GetWorstSubClassPosition(1, 0)", "255"},
        {"GetCupSubClass(7, 1)", "0"},

        {"SubtractMoneyCars(4000)", "1000"},
        {"GetMoneySpentCars()", "4000"},
        {"EnoughMoney(1000)", "true"},
        {"SubtractMoneyUpgrades(1001)", "-1"},
        {"EnoughMoney(0)", "false"}, // a debt buys nothing
        {"CanBuyCarFromClass(1)", "false"},
    };
    for (const auto& [call, answer] : lines)
        EXPECT_EQ(scripts::Evaluate(CareerRun::Scripts(), std::string("PlayerProfile:") + call), answer)
            << call;
}

TEST(PlayerProfile, CheatsWorkOnceInACareer)
{
    CareerWorld world;
    PlayerProfile& profile = *world.profile;
    EXPECT_EQ(profile.ApplyCheatCode(u"motorbay"), 0);
    EXPECT_EQ(profile.ApplyCheatCode(u"MOTORBAY"), 1);
    EXPECT_EQ(profile.block.money, 1'000'000);
    EXPECT_EQ(profile.garage.totals.carsUnlocked, 5);
    EXPECT_EQ(profile.ApplyCheatCode(u"MOTORBAY"), 0);
    profile.Reset();
    EXPECT_EQ(profile.garage.totals.carsUnlocked, 3);
    EXPECT_EQ(profile.ApplyCheatCode(u"TURBOFUN"), 1);
    EXPECT_EQ(profile.garage.totals.carsUnlocked, 3);
}
