#include "core/mersenne_twister.h"
#include "world/skid_mark.h"

#include <gtest/gtest.h>

namespace
{
constexpr Vector3 kUp{0, 1, 0}, kSide{1, 0, 0};

void Slide(SkidMark& mark, Vector3& place, int steps, int column = 0, const Vector3& way = {0, 0, 0.1f})
{
    for (int i = 0; i < steps; ++i)
        mark.AddSegment(place += way, kUp, kSide, 1, 2.1f, column);
}
} // namespace

TEST(SkidMark, LaysARibbonAsWideAsATyresPrint)
{
    SkidMark mark;
    Vector3 place;
    Slide(mark, place, 100);
    mark.EndStrip();
    ASSERT_EQ(mark.Strips().size(), 1u);
    const SkidMark::Strip strip = mark.Strips()[0];
    const SpriteVertex* v = mark.Vertices() + strip.start;
    for (int i = 0; i < strip.count; i += 2)
    {
        EXPECT_NEAR(v[i].x - v[i + 1].x, 0.84f, 1e-4f);
        EXPECT_NEAR(v[i].v, 2 * (v[i].z - v[0].z), 1e-3f) << "the texture is not stretched";
    }
    EXPECT_NEAR(v[strip.count - 1].z, 10, 0.3f);

    // Another kind of ground starts another strip, without a gap.
    Slide(mark, place, 10);
    Slide(mark, place, 10, 2);
    ASSERT_EQ(mark.Strips().size(), 3u);
    const SkidMark::Strip before = mark.Strips()[1], after = mark.Strips()[2];
    EXPECT_EQ(mark.Vertices()[before.End() - 1].z, mark.Vertices()[after.start].z);
    EXPECT_EQ(mark.Vertices()[after.start].u, 0.75f);

    // A single step leaves no mark.
    mark.EndStrip();
    Slide(mark, place, 1);
    mark.EndStrip();
    EXPECT_EQ(mark.Strips().size(), 3u);
}

// Whatever a wheel does, no strip overwrites another, and each is inside its box.
TEST(SkidMark, TheRingNeverOverlapsItself)
{
    MersenneTwister random;
    random.Seed(3);
    SkidMark mark;
    Vector3 place;
    for (int run = 0; run < 20000; ++run)
    {
        Slide(mark, place, static_cast<int>(random.Draw() % 40), static_cast<int>(random.Draw() % 4),
              {random.SignedFloat() * 0.3f, 0, random.SignedFloat() * 0.3f});
        if (random.Draw() % 3 == 0)
            mark.EndStrip();
        std::array<bool, SkidMark::kVertices> isUsed{};
        for (const SkidMark::Strip& strip : mark.Strips())
        {
            ASSERT_LE(strip.End(), SkidMark::kVertices);
            ASSERT_GE(strip.count, 4);
            for (int i = strip.start; i < strip.End(); ++i)
            {
                ASSERT_FALSE(std::exchange(isUsed[i], true)) << "run " << run;
                ASSERT_GE(mark.Vertices()[i].x, strip.minimum.x);
                ASSERT_LE(mark.Vertices()[i].z, strip.maximum.z);
            }
        }
    }
}
