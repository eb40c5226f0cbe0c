#include "core/mersenne_twister.h"
#include "stunt_player.h"
#include "support/asked.h"
#include "support/counting_device.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <numeric>

namespace
{
const StuntSkill kFirst{.name = "first", .hasPractised = false},
    kPractised{.name = "practised", .needle = 0.06f, .place = 3, .eye = 0.05f, .steers = 0.6f, .timing = 40},
    kExpert{.name = "expert",
            .needle = 0.025f,
            .place = 1,
            .eye = 0.015f,
            .steers = 1,
            .timing = 12,
            .isBold = true};

struct Game
{
    StuntPlan plan;
    // Points or metres that an expert reaches, but a first throw does not; 0 if the fastest wins.
    float good;
};
const Game kGames[] = {
    {{.stunt = "Curling",
      .level = 10,
      .power = 0.5f,
      .aim = StuntPlan::GROUND,
      .targets = {"dummy_curling_center"},
      .braking = 1.5f},
     75},
    {{.stunt = "Bullseye",
      .level = 11,
      .power = 0.4f,
      .aim = StuntPlan::GROUND,
      .targets = {"dummy_bullseye_center"},
      .beside = {0, 0, -1.5f}},
     75},
    {{.stunt = "HighJump",
      .level = 3,
      .power = 0.8f,
      .nudge = 100,
      .aim = StuntPlan::PEAK,
      .targets = {"dummy_highjump_bottomright"},
      .beside = {-8, 0, 0}},
     65},
    {{.stunt = "StoneSkipping", .level = 12, .power = 0.2f, .aim = StuntPlan::WATER}, 130},
    {{.stunt = "RingOfFire",
      .level = 13,
      .power = 0.35f,
      .aim = StuntPlan::PLANE,
      .targets = {"dummy_ringe_center"}},
     90},
    {{.stunt = "SkiJump",
      .level = 17,
      .runUp = 190,
      .power = 0.4f,
      .nudge = 800,
      .aim = StuntPlan::GROUND,
      .targets = {"dummy_skijump_backright"},
      .beside = {-40, -30, 0}},
     245},
    {{.stunt = "FieldGoal",
      .level = 18,
      .power = 0.2f,
      .aim = StuntPlan::PLANE,
      .targets = {"dummy_fieldgoal_right"},
      .beside = {-8, 2, 0}},
     0},
    {{.stunt = "Basketball",
      .level = 20,
      .power = 0.8f,
      .aim = StuntPlan::GROUND,
      .targets = {"dummy_basket_center_e_01", "dummy_basket_center_e_02", "dummy_basket_center_f_01",
                  "dummy_basket_center_f_02", "dummy_basket_center_d_01"},
      .boldTargets = {"dummy_basket_center_a_01", "dummy_basket_center_b_01", "dummy_basket_center_b_02",
                      "dummy_basket_center_d_01", "dummy_basket_center_e_01"}},
     5},
    {{.stunt = "Soccer",
      .level = 22,
      .power = 0.4f,
      .aim = StuntPlan::PLANE,
      .targets = {"dummy_soccer_top_left", "dummy_soccer_top_right", "dummy_soccer_bottom_left",
                  "dummy_soccer_bottom_right"}},
     60},
};

struct Played
{
    std::vector<float> throws, places; // sorted; one place for each event

    static float Mean(const std::vector<float>& values)
    {
        return std::accumulate(values.begin(), values.end(), 0.0f) / static_cast<float>(values.size());
    }
};

Played Play(StuntRun& run, const StuntPlan& plan, const StuntSkill& skill, int events)
{
    MersenneTwister random;
    random.Seed(17);
    Played played;
    for (int event = 0; event < events; ++event)
    {
        while (GetRaceStatus().phase != PHASE_OVER)
        {
            played.throws.push_back(StuntPlayer(run, plan, skill, random).Throw());
            run.GoOn();
        }
        played.places.push_back(static_cast<float>(run.State().Find(1)->place));
        GameWorld::Post({.id = EVENT_RACE_RESTART});
        run.Run(20);
    }
    std::ranges::sort(played.throws);
    return played;
}

class StuntSkills : public testing::TestWithParam<Game>
{
};
} // namespace

// Whole events against the seven rivals. EVENTS=10 gives exact averages, in a few seconds for each skill.
TEST_P(StuntSkills, MakeADifference)
{
    const int events = Asked("EVENTS", 2);
    const auto& [plan, good] = GetParam();
    CountingDevice device;
    StuntRun run({.mode = GM_SINGLE_RACE, .level = plan.level});
    for (const StuntSkill* skill : {&kFirst, &kPractised, &kExpert})
    {
        const Played played = Play(run, plan, *skill, events);
        const float mean = Played::Mean(played.throws);
        std::printf("%-13s %-9s %6.1f, place %3.1f:", plan.stunt, skill->name, mean,
                    Played::Mean(played.places));
        for (const float score : played.throws)
            std::printf(" %.0f", score);
        std::printf("\n");
        if (skill == &kExpert)
        {
            EXPECT_GT(mean, good);
        }
        else if (skill == &kFirst && good > 0)
        {
            EXPECT_LT(mean, good);
        }
    }
}

INSTANTIATE_TEST_SUITE_P(All, StuntSkills, testing::ValuesIn(kGames),
                         [](const auto& game) { return std::string(game.param.plan.stunt); });
