#include "core/file.h"
#include "pine_hollow.h"
#include "support/test_drive.h"
#include "world/track_surface.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <deque>

// Laps of Pine Hollow with keys and with a pad, by somebody who sees the road a moment late.

namespace
{
constexpr float kLate = 0.2f; // s from the eyes to the hands

struct Lap
{
    float seconds = 0.0f;
    float fastest = 0.0f;   // km/h
    float widest = 0.0f;    // m from the road's middle
    float mostSlide = 0.0f; // degrees
};

class LapDriver
{
public:
    enum Hands
    {
        KEYS,
        PAD,
    };

    LapDriver(TestGround& ground, TestCar car, bool upgraded, Hands hands)
        : driver_(ground, car, upgraded), hands_(hands)
    {
        const pine_hollow::Place start = pine_hollow::At(5.0f);
        Matrix4 ahead;
        ahead.SetRow(0, start.right);
        ahead.SetRow(1, start.up);
        ahead.SetRow(2, start.forward);
        driver_.car->Reset(start.middle, ahead);
    }

    Lap Drive()
    {
        Lap lap;
        float distance = 5.0f, covered = 0.0f;
        for (int step = 0; step < 12000 && covered < pine_hollow::Length(); ++step)
        {
            const RigidBody& body = driver_.car->body;
            const pine_hollow::Nearest place = pine_hollow::FindNearest(body.Position());
            covered += std::remainder(place.distance - distance, pine_hollow::Length());
            distance = place.distance;
            Look(place);
            Steer();
            driver_.Step();

            lap.seconds = step * 0.01f;
            lap.fastest = std::max(lap.fastest, driver_.Speed() * 3.6f);
            lap.widest = std::max(lap.widest, place.away);
            if (driver_.Speed() > 5.0f)
                lap.mostSlide = std::max(lap.mostSlide, std::fabs(driver_.SlideAngle()));
        }
        lap.seconds = covered < pine_hollow::Length() ? 999.0f : lap.seconds;
        return lap;
    }

private:
    struct Sight
    {
        float error; // between where the car goes and where it should, in rad; to the right
        bool tooFast, tooSlow;
    };

    static float BendSpeed(float distance)
    {
        constexpr float kGrip = 0.9f * 9.81f; // that he trusts in
        return std::sqrt(kGrip * pine_hollow::At(distance).radius);
    }

    void Look(const pine_hollow::Nearest& place)
    {
        constexpr float kBraking = 6.0f; // m/s²
        const RigidBody& body = driver_.car->body;
        const float speed = driver_.Speed();
        const Vector3 way = pine_hollow::At(place.distance + 6.0f + 0.5f * speed).middle - body.Position();
        const Vector3 local = TransformDirectionInverse(way, body.pose);
        // Who slides steers where the car goes.
        const float slide = speed > 5.0f ? driver_.SlideAngle() / 57.3f : 0.0f;
        // He knows how the car turns, and what it will do until his hands have followed.
        const float turning = Dot(body.angularVelocity, body.pose.Row(1));
        const float error = std::atan2(local.x, local.z) - 0.35f * slide - kLate * turning;

        float allowed = 1000.0f;
        for (float ahead = 0.0f; ahead < 120.0f; ahead += 4.0f)
        {
            const float bend = BendSpeed(place.distance + ahead);
            allowed = std::min(allowed, std::sqrt(bend * bend + 2.0f * kBraking * ahead));
        }
        const bool lifts = std::fabs(slide) > 0.2f;
        seen_.push_back({error, speed > allowed + 1.0f, speed < allowed && !lifts});
    }

    void Steer()
    {
        if (seen_.size() <= kLate * 100)
        {
            driver_.keys = {.gas = true};
            return;
        }
        const Sight sight = seen_.front();
        seen_.pop_front();
        driver_.keys = {.gas = sight.tooSlow, .brake = sight.tooFast};
        if (hands_ == PAD)
        {
            driver_.keys.stick = std::clamp(sight.error * 4.5f, -1.0f, 1.0f);
            return;
        }
        // A key is held until the wheels point where he wants to go.
        const float wanted = std::clamp(sight.error * 2.2f, -1.0f, 1.0f);
        const float missing = wanted - driver_.car->steering;
        driver_.keys.left = missing < -0.08f && wanted < 0.1f;
        driver_.keys.right = missing > 0.08f && wanted > -0.1f;
    }

    TestDriver driver_;
    const Hands hands_;
    std::deque<Sight> seen_;
};
} // namespace

TEST(Laps, AreCleanWithEveryCar)
{
    const TestDatabase database;
    KCORE::File::UseKFS("../demo.kfs");
    TestGround ground(KCORE::File::ReadAll("data/Tracks/Forest/Forest1/A/geometry/track_cdb2.gen"));
    LoadSurfaces("data/global/dynamics/surfaces.ked", "Data.Physics.TireDynamics",
                 ground.track.physicsSurfaces, ground.track.surfaces);
    KCORE::File::UseKFS(nullptr);

    constexpr float kSeconds[TEST_CARS] = {55, 51, 49, 51, 54};
    for (const LapDriver::Hands hands : {LapDriver::KEYS, LapDriver::PAD})
        for (const bool upgraded : {false, true})
            for (int car = 0; car < TEST_CARS; ++car)
            {
                const Lap lap = LapDriver(ground, TestCar(car), upgraded, hands).Drive();
                const std::string name = "car " + std::to_string(car + 1) +
                                         (upgraded ? " with every upgrade" : "") +
                                         (hands == LapDriver::PAD ? ", by pad" : "");
                std::printf("%s: %.1f s, up to %.0f km/h, %.1f m from the middle, slides %.0f°\n",
                            name.c_str(), lap.seconds, lap.fastest, lap.widest, lap.mostSlide);
                EXPECT_LT(lap.seconds, kSeconds[car] * 1.05f) << name;
                EXPECT_LT(lap.widest, pine_hollow::kHalfWidth) << name;
            }
}
