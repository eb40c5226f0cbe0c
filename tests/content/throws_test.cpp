#include "camera/camera_manager.h"
#include "camera/camera_tracker.h"
#include "core/mersenne_twister.h"
#include "core/property_db.h"
#include "race/game_mode.h"
#include "race/stunts/stunt_games.h"
#include "shapes/stage.h"
#include "support/asked.h"
#include "support/test_drive.h"
#include "support/test_race.h"
#include "support/thrower.h"
#include "world/race_track.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <numeric>

namespace
{
// Where a stunt takes place: its level, and its lane at one of the fairs.
struct Place
{
    int level;
    const Stage& stage;
    size_t lane;
};
Place PlaceOf(StuntType stunt)
{
    constexpr int kLevels[] = {10, 11, 3, 12, 13, 14, 15, 16, 17, 18, 19, 20, 21, 22}, kAtFirstFair = 8;
    const int game = stunt - 1;
    const bool isFirst = game < kAtFirstFair;
    const char* const fair = isFirst ? "data/Tracks/Stunt/Stunt1/A/" : "data/Tracks/Stunt/Stunt2/A/";
    const auto stage = std::ranges::find(Stages(), fair, &Stage::folder);
    return {kLevels[game], *stage, static_cast<size_t>(isFirst ? game : game - kAtFirstFair)};
}

// First rounds of a stunt, each from the same start, as fast as the CPU allows.
class ThrowingRange
{
public:
    explicit ThrowingRange(StuntType stunt)
        : place_(PlaceOf(stunt)), race_({.level = place_.level, .rules = GR_STUNT, .laps = 1})
    {
        auto thrower =
            std::make_unique<Thrower>(1, place_.stage.grid[place_.lane].place.x, *place_.stage.edge);
        thrower_ = thrower.get();
        thrower_->carIndex = CANNON;
        race_.Add(std::move(thrower));
        thrower_->startPosition = static_cast<int>(place_.lane) + 1;
    }

    struct Result
    {
        float score = 0.0f;
        float carBelow = 0.0f; // m below the ramp
        float carDamage = 0.0f;
    };
    Result Throw(const Thrower::Throw& next)
    {
        constexpr float kLongest = 40; // s
        thrower_->next = next;
        race_.Start();
        const StuntRound& round = race_.mode->GetStunt()->sheets[0].rounds[0];
        while (!round.isScored && race_.Seconds() < kLongest)
            race_.Frame();
        const Car& car = *thrower_->car;
        return {round.score, thrower_->leftCarAt.y - car.body.Position().y, car.damage.level};
    }

    // Once the throw is over. The goal's own camera has no need to.
    bool SeesDriver() const
    {
        const Vector3 eye = GetCameraManager()->GetEntry(0).playerCamera.node.local.Translation(),
                      driver = thrower_->car->driver.Body(SEGMENT_LOWER_TORSO).Position(),
                      way = driver + Vector3{0, 0.3f, 0} - eye;
        return thrower_->isThrowOver || !DistanceToWall(thrower_->track, eye, way, Length(way));
    }

private:
    const Place place_;
    TestRace race_;
    Thrower* thrower_;
};

float Mean(const std::vector<float>& values)
{
    return std::accumulate(values.begin(), values.end(), 0.0f) / static_cast<float>(values.size());
}
} // namespace

// What throws are worth to somebody who just presses the key, and to somebody with practice; nobody steers in
// the air, and stones do not skip. After changing the physics or a stage, THROWS=100 gives exact numbers.
TEST(Throws, BringPointsAndMetres)
{
    const int throws = Asked("THROWS", 3);
    std::printf("%-14s %25s %9s %9s\n", "one throw", "best seen, its angle", "practised", "first");
    for (const StuntTraits* stunt : kStunts)
    {
        ThrowingRange range(stunt->type);
        const auto isBetter = [stunt](float a, float b)
        { return stunt->total == StuntTotal::FASTEST ? a > 0 && (a < b || b == 0) : a > b; };
        float best = 0;
        Thrower::Throw bestThrow;
        constexpr int kAngles = 9;
        for (int i = 0; i < 2 * kAngles; ++i)
        {
            const Thrower::Throw next{.power = (static_cast<float>(i / 2) + 0.5f) / kAngles,
                                      .nudges = i % 2 == 1};
            const ThrowingRange::Result result = range.Throw(next);
            // Otherwise it would roll through the next player's targets.
            EXPECT_GT(result.carBelow, 3.0f) << stunt->name << " leaves the car on the field";
            EXPECT_LT(result.carDamage, 0.5f) << stunt->name;
            if (isBetter(result.score, best))
            {
                best = result.score;
                bestThrow = next;
            }
        }
        if (stunt->type == STUNT_HIGHJUMP) // the others are only printed
        {
            EXPECT_NEAR(best, 70, 8) << "metres";
        }
        MersenneTwister random;
        random.Seed(17);
        std::vector<float> practised, first;
        for (int i = 0; i < throws; ++i)
        {
            Thrower::Throw again = bestThrow;
            again.power = std::clamp(again.power + 0.06f * random.SignedFloat(), 0.0f, 1.0f);
            practised.push_back(range.Throw(again).score);
            first.push_back(
                range.Throw({.before = 20 * random.UnitFloat(), .power = random.UnitFloat()}).score);
        }
        std::printf("%-14s %18.1f, %4.2f %9.1f %9.1f\n", stunt->name, best, bestThrow.power, Mean(practised),
                    Mean(first));
    }
}

// The camera stays behind the driver, who must not slide below a target and vanish.
TEST(Throws, StayInSightIfTheyFallShort)
{
    for (const StuntTraits* stunt : kStunts)
    {
        ThrowingRange range(stunt->type);
        for (const float power : {0.1f, 0.2f, 0.3f, 0.46f})
        {
            range.Throw({.before = 30, .power = power});
            EXPECT_TRUE(range.SeesDriver()) << stunt->name << " " << power;
        }
    }
}
