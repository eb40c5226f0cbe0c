#include "content/race_run.h"
#include "shapes/stage.h"
#include "support/mounted_archive.h"
#include "world/race_track.h"
#include "world/track_ai.h"

#include <gtest/gtest.h>

#include <utility>

namespace
{
// Measures how long racers take from a fork to where both routes meet again.
class ForkWatch
{
public:
    struct Way
    {
        int times = 0, steps = 0, longest = 0;
        float Seconds() const { return 0.01f * static_cast<float>(steps) / static_cast<float>(times); }
    };

    explicit ForkWatch(const AIRoute& sideRoad)
        : fork_(*sideRoad.sections.front().partner), join_(*sideRoad.sections.back().next)
    {
    }

    void Look(const std::vector<AIPlayer*>& drivers)
    {
        ++step_;
        int onSideRoad = 0;
        for (int i = 0; i < kCars; ++i)
            if (const AISection* section = drivers[i]->progress.section;
                section && drivers[i]->progress.lap < drivers[i]->laps)
            {
                Follow(seen_[i], *section);
                onSideRoad += section->route->index == 1;
            }
        together = std::max(together, onSideRoad);
    }

    Way ways[2];      // main track and side road
    int together = 0; // most cars on the side road at once

private:
    struct Seen
    {
        int begin = -1, route = 0;
    };

    void Follow(Seen& seen, const AISection& section)
    {
        if (&section == fork_.prev)
            seen = {step_, 0};
        seen.route = std::max(seen.route, section.route->index);
        if (&section != &join_ || seen.begin < 0)
            return;
        Way& way = ways[seen.route];
        const int steps = step_ - std::exchange(seen.begin, -1);
        ++way.times;
        way.steps += steps;
        way.longest = std::max(way.longest, steps);
    }

    const AISection &fork_, &join_;
    Seen seen_[kCars];
    int step_ = 0;
};
} // namespace

// Some take the side road, but never all at once. It saves next to nothing, and laps through it count like
// any other.
TEST(SideRoad, IsTakenBySome)
{
    for (const int level : Levels().races)
    {
        RaceRun race({.level = level});
        const std::span<AIRoute> routes = GetTrackAI()->Routes();
        if (routes.size() < 2)
            continue;
        SCOPED_TRACE(level);
        ForkWatch watch(routes[1]);
        for (int step = 0; step < 20'000; ++step)
        {
            race.Step();
            watch.Look(race.drivers);
        }
        const auto& [road, sideRoad] = watch.ways;
        const int passed = road.times + sideRoad.times;
        ASSERT_GT(sideRoad.times, passed / 10);
        EXPECT_LT(sideRoad.times, passed / 2) << "the main road is not forgotten";
        EXPECT_LT(watch.together, kCars) << "never the whole field";
        std::printf("level %i: %i of %i take the side road, in %.1f s (up to %.1f) instead of %.1f (%.1f)\n",
                    level, sideRoad.times, passed, sideRoad.Seconds(), 0.01f * sideRoad.longest,
                    road.Seconds(), 0.01f * road.longest);
        EXPECT_NEAR(sideRoad.Seconds(), road.Seconds(), 4.0f) << "an accident costs one of them up to 10 s";
        EXPECT_LT(sideRoad.longest, 4000) << "somebody was stuck in it";
        for (const AIPlayer* driver : race.drivers)
            EXPECT_TRUE(driver->IsOut() || driver->progress.lap >= 3) << driver->index;
    }
}

// As far as its fences, on both sides.
TEST(SideRoad, IsPartOfTheCourse)
{
    for (const Stage& stage : Stages())
    {
        if (!stage.sideRoad)
            continue;
        const MountedArchive archive;
        ResetMap map;
        map.Load(stage.folder + "data");
        for (const Station& place : stage.sideRoad->Stations())
            for (const float aside : {-SideRoad::kFence, 0.0f, SideRoad::kFence})
                ASSERT_EQ(map.Lookup(place.At(aside)), 0) << stage.folder << " " << place.distance;
    }
}

// Nothing announces that a human turns off: their position is found there, progress counts on, and resets put
// them back there.
TEST(SideRoad, HumansKeepTheirProgress)
{
    for (const int level : Levels().races)
    {
        RaceRun race({.level = level});
        const RaceTrack& track = *race.race.session->GetTrack();
        const auto stage = std::ranges::find(Stages(), track.stagePath, &Stage::folder);
        if (!stage->sideRoad)
            continue;
        SCOPED_TRACE(level);
        const SideRoad& way = *stage->sideRoad;
        AIPlayer& human = *race.drivers[0];
        const auto driveTo = [&](const Station& place)
        {
            Matrix4 pose;
            pose.SetRow(0, place.right);
            pose.SetRow(1, place.up);
            pose.SetRow(2, place.forward);
            pose.SetTranslation(place.At(0, 0.5f));
            human.car->body.SetPose(pose);
            human.progress.UpdateMotion(*human.car);
            human.progress.UpdatePosition(human, track);
            human.progress.UpdateCourse(track, false);
            EXPECT_TRUE(human.progress.section) << place.distance;
            EXPECT_FALSE(human.progress.wrongWay) << place.distance;
        };
        constexpr float kStep = 1.0f;
        const float finish = stage->gates.back().distance;
        for (float distance = (finish < way.From() ? finish : finish - stage->line.Length()) + 5;
             distance < way.From(); distance += kStep)
            driveTo(stage->line.At(distance));
        float before = human.progress.progress;
        const int gates = human.progress.gates;
        EXPECT_GT(gates, 0);
        bool wasOnSideRoad = false;
        for (float distance = 0; distance < way.Length(); distance += kStep)
        {
            driveTo(way.At(distance));
            wasOnSideRoad |= human.progress.section->route->index == 1;
            EXPECT_NEAR(human.progress.progress, before + kStep, 12) << distance;
            before = human.progress.progress;
            if (std::abs(distance - 0.6f * way.Length()) > kStep / 2)
                continue;
            const Vector3 place = human.car->body.Position();
            EXPECT_TRUE(human.Respawn(true));
            EXPECT_LT(Length(human.car->body.Position() - place), 90);
            EXPECT_EQ(human.progress.section->route->index, 1);
        }
        EXPECT_TRUE(wasOnSideRoad);
        for (float distance = way.To(); distance < way.To() + 60; distance += kStep)
            driveTo(stage->line.At(distance));
        EXPECT_EQ(human.progress.gates, gates + 1);
        EXPECT_EQ(human.progress.section->route->index, 0);
    }
}
