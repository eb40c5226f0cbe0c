/*
 * Builds the world in which the career tests run: database tables, a class script on disk, and a
 * career run on top of them. SmallCareer supplies the data, and CareerWorld adds the run and then
 * loads the upgrade catalogue into the garage.
 */
#pragma once

#include "support/career_run.h"
#include "support/database.h"
#include "support/work_folder.h"

#include <filesystem>
#include <fstream>

// A small career and everything around it: five cars, two upgrades in one group, two cups in class C that
// unlock one after the other, one cup in every other class, and four finals.
struct SmallCareer
{
    // The order of the Car list matters, as the class script names cars by their place in it,
    // counted from 0: InitialGarage { 0 } is the Mouse, CarUnlock = 4 the Hare and CarUnlock = { 3
    // } the Bathtub.
    static constexpr const char* kTables = R"(
        Settings.GlobalRules {}
        Settings.FunnyMissions { int NumSlam = 2; int NumDerbyWin = 1 }
        Data.Cars.Beginner.Mouse { int Price = 4000; byte[16] Upgrades = 7 }
        Data.Cars.Amateur.Fox { int Price = 9000; byte[16] Upgrades = 0 }
        Data.Cars.Professional.Wolf { int Price = 20000; byte[16] Upgrades = 0 }
        Data.Cars.Bonus.Bathtub { byte[16] Upgrades = 0 }
        Data.Cars.Beginner.Hare { int Price = 6000; byte[16] Upgrades = 0 }
        Data.Upgrades.None { int Group = 0 }
        Data.Upgrades.Exhaust1 { int Group = 1; int Level = 1; int EngineTorque = 1 }
        Data.Upgrades.Exhaust2 { int Group = 1; int Level = 2; int EngineTorque = 4 }
        Rallion2.Cars { ref[] Car = Data.Cars.Beginner.Mouse, Data.Cars.Amateur.Fox, Data.Cars.Professional.Wolf,
                                    Data.Cars.Bonus.Bathtub, Data.Cars.Beginner.Hare }
        Rallion2.Upgrades { ref[] Upgrade = Data.Upgrades.None, Data.Upgrades.Exhaust1, Data.Upgrades.Exhaust2 }
    )";

    // Cup() fills in a complete cup, and the fields of extra then replace or add to it, as
    // CarUnlock does for the second cup. SubClasses refer to cups by number from 1.
    static constexpr const char* kClasses = R"(
        local function Cup(level, extra)
            local cup = { Name = "Cup", AIHandicapLevel = 1, Races = { { Level = level, Laps = 2 }, { Level = level, Laps = 3 } },
                          RaceWinnings = { 800, 500, 300 }, CupWinnings = { 2000, 1000, 500 },
                          CrashBonuses = { Whammo = 10 }, TopDrivers = { BestWrecker = 50 } }
            for k, v in pairs(extra or {}) do cup[k] = v end
            return cup
        end
        ClassC = { Cups = { Cup(1), Cup(1, { CarUnlock = 4 }) }, Events = { Cup(1) }, InitialGarage = { 0 },
                   SubClasses = { { Cups = { 1 }, MoneyAward = 1500 }, { Cups = { 2 }, MoneyAward = 2500, CarUnlock = { 3 } } } }
        ClassB = { Cups = { Cup(1) }, InitialGarage = { 1 }, SubClasses = { { Cups = { 1 } } } }
        ClassA = { Cups = { Cup(1) }, InitialGarage = { 2 }, SubClasses = { { Cups = { 1 } } } }
        Finals = { Cups = { Cup(1), Cup(1), Cup(1), Cup(1) }, SubClasses = { { Cups = { 1, 2, 3, 4 } } } }
    )";

    SmallCareer()
    {
        std::filesystem::create_directories("data/scripts");
        std::ofstream("data/scripts/classes.ked") << kClasses;
    }

    WorkFolder folder;
    TestDatabase database{kTables};
};

// SmallCareer comes first because bases are built in the order listed: folder, tables and script
// exist before CareerRun is constructed, and they outlive it.
struct CareerWorld : SmallCareer, CareerRun
{
    CareerWorld() { profile->garage.LoadUpgradeCatalogue(); }
};
