#pragma once

#include "ai/demo_driver.h"
#include "race/levels.h"
#include "support/test_race.h"
#include "vehicle/car.h"

#include <algorithm>
#include <memory>
#include <random>
#include <vector>

constexpr int kCars = 8;

inline LevelLists Levels()
{
    const MountedArchive archive;
    ScriptState scripts;
    scripts.RunFile("data/scripts/Levels.ked");
    LevelLists levels;
    levels.Read(scripts);
    return levels;
}

// A player who starts last, and the seven computer drivers in random order.
struct RaceRun
{
    struct Plan
    {
        int level = 1;
        uint32_t seed = 1;
        int rules = 0;
        float playersTrust = 1.25f; // in the grip, relative to Rusty's: how well the player drives
    };
    explicit RaceRun(const Plan& plan)
        : race({.level = plan.level, .rules = plan.rules, .derbyType = DERBY_LMS, .seed = plan.seed})
    {
        std::vector<int> places{1, 2, 3, 4, 5, 6, 7};
        std::ranges::shuffle(places, std::mt19937(plan.seed));
        places.insert(places.begin(), kCars);
        for (int i = 0; i < kCars; ++i)
        {
            constexpr int kSkill = 1;
            std::unique_ptr<AIPlayer> driver;
            if (i == 0)
                driver = std::make_unique<DemoDriver>(1, 1, kSkill);
            else
                driver = std::make_unique<AIPlayer>(i + 1, i, kSkill);
            drivers.push_back(driver.get());
            race.Add(std::move(driver)).startPosition = places[i];
        }
        race.Start(3000);
        drivers[0]->slideTrust = plan.playersTrust;
    }

    void Step()
    {
        race.Frame();
        // Drivers coast to a stop once the player has finished. Here they all race on, so that each can be
        // watched to the line.
        if (race.status.phase == PHASE_OVER)
            race.status.phase = PHASE_RACING;
        // Presses the reset key when the game offers it.
        if (drivers[0]->trackReset.isOffered)
            drivers[0]->Respawn(true);
    }
    int32_t Clock() const { return race.status.clock; }

    TestRace race;
    std::vector<AIPlayer*> drivers;
};
