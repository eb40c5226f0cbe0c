#include "core/mersenne_twister.h"
#include "support/fatal.h"
#include "support/work_folder.h"
#include "world/sky.h"
#include "world/water_colour.h"

#include <gtest/gtest.h>

#include <fstream>

namespace
{
const Vector3 kTowardsSun = Normalized({0, 1, 1});

// Three colours from the zenith to the horizon, and a sun that doubles the brightness of what faces it.
class SkyColours : public testing::Test
{
protected:
    void Load(const std::string& gradient)
    {
        std::ofstream("air.ini") << "SkyDome_Ambient = 1 SkyGradient = {" << gradient << "}";
        sky_.Load("air.ini", kTowardsSun, 2);
    }

    WorkFolder folder_;
    Sky sky_;
};
} // namespace

TEST_F(SkyColours, RunFromTheZenithToTheHorizon)
{
    const Vector3 awayFromSun{0, 0, -1};
    EXPECT_EQ(sky_.ColorForDirection({0, 1, 0}).x, 0) << "without colours it is black";
    Load("{0.2, 0, 0}, {0.4, 0, 0}, {0.8, 0, 0}");
    EXPECT_FLOAT_EQ(sky_.ColorForDirection(awayFromSun).x, 0.8f);
    EXPECT_FLOAT_EQ(sky_.ColorForDirection({0, -1, 0}).x, 0.8f) << "below the horizon";
    EXPECT_FLOAT_EQ(sky_.ColorForDirection({0, 0.6f, -0.8f}).x, 0.4f - 0.2f * 0.4f)
        << "between two colours the nearer one dominates";
    EXPECT_FLOAT_EQ(sky_.ColorForDirection(kTowardsSun).x,
                    2 * sky_.ColorForDirection({0, kTowardsSun.y, -kTowardsSun.z}).x);

    std::string many;
    for (int i = 0; i < 513; ++i)
        many += "{0, 0, 0},";
    EXPECT_FATAL(Load(many), "Skydome gradient invalid.");
}

TEST_F(SkyColours, AreReflectedByWater)
{
    Load("{0.5, 0.5, 0.5}");
    WaterColours water;
    water.down = {0, 1, 0};
    water.level = {0, 0, 1};
    water.background = {0.25f, 0.5f};
    MersenneTwister random;
    random.Seed(1);
    const auto seenFrom = [&](const Vector3& direction)
    { return WaterColorForDirection(direction, sky_, water, kTowardsSun, random); };

    // Straight down, one sees half of the ground, the water's own colour, and 2 % of the sky.
    const uint32_t below = seenFrom({0, 1, 0});
    EXPECT_NEAR(below >> 24, 255 * 0.51f, 1);
    EXPECT_NEAR(below >> 8 & 255, 255 * (0.49f + 0.014f), 3);
    EXPECT_LT(below >> 16 & 255, 10u);
    // At a low angle it is a mirror; a level ray never meets it.
    const uint32_t flat = seenFrom(Normalized({0, 0.15f, -1}));
    EXPECT_GT(flat >> 24, below >> 24);
    EXPECT_GT(flat >> 16 & 255, below >> 16 & 255);
    EXPECT_EQ(seenFrom({1, 0, 0}), 0u);
    EXPECT_NE(seenFrom({0, -1, 0}), 0u) << "rough water";
}

TEST(Refraction, BendsAsGlassDoes)
{
    const Vector3 view = Normalized({1, 1, 0});
    const Vector3 inside = RefractDirection({0, 1, 0}, view, 0.75f);
    EXPECT_FLOAT_EQ(inside.x, -0.75f * view.x) << "the sine shrinks by the ratio";
    EXPECT_LT(inside.y, 0);
    EXPECT_NEAR(Length(inside), 1, 1e-5f);
    const Vector3 back = RefractDirection({0, 1, 0}, inside, 0.75f);
    EXPECT_NEAR(back.x, view.x, 1e-5f) << "the same way out";
    EXPECT_NEAR(back.y, view.y, 1e-5f);
    const Vector3 grazing = Normalized({1, -0.1f, 0});
    EXPECT_LT(RefractDirection({0, 1, 0}, grazing, 0.75f).y, 0) << "reflected back into the water";
}
