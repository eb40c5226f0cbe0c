#include "shapes/arena.h"
#include "shapes/circuit.h"

#include <gtest/gtest.h>

#include <cmath>

namespace
{
// How far the floor lies below a place, or a negative number when there is none.
float FloorBelow(const std::vector<Patch>& patches, const Vector3& place)
{
    float nearest = -1.0f;
    for (const Patch& patch : patches)
        for (size_t i = 0; i < patch.triangles.size(); i += 3)
        {
            const Vector3& a = patch.corners[patch.triangles[i]].position;
            const Vector3 ab = patch.corners[patch.triangles[i + 1]].position - a;
            const Vector3 ac = patch.corners[patch.triangles[i + 2]].position - a, ap = place - a;
            const float area = ab.x * ac.z - ac.x * ab.z;
            const float u = (ap.x * ac.z - ac.x * ap.z) / area, v = (ab.x * ap.z - ap.x * ab.z) / area;
            if (!(u >= 0.0f && v >= 0.0f && u + v <= 1.0f))
                continue;
            const float below = ap.y - (u * ab.y + v * ac.y);
            if (below >= 0.0f && (nearest < 0.0f || below < nearest))
                nearest = below;
        }
    return nearest;
}

TEST(Shapes, StagesLieInTheWorldAndTheirGroundFacesUp)
{
    for (const auto& patches : {circuit::Shape(), arena::Shape()})
        for (const Patch& patch : patches)
        {
            const bool isFloor = patch.ground <= Ground::Earth;
            for (const Corner& corner : patch.corners)
            {
                ASSERT_LT(std::abs(corner.position.x), 512.0f);
                ASSERT_LT(std::abs(corner.position.z), 512.0f);
                ASSERT_GT(corner.position.y, -25.0f);
                ASSERT_LT(corner.position.y, 250.0f);
                ASSERT_NEAR(Length(corner.normal), 1.0f, 1e-3f);
                ASSERT_TRUE(!isFloor || corner.normal.y > 0.3f) << LookOf(patch.ground).picture;
            }
        }
}

TEST(Shapes, EveryCarStartsOnTheGround)
{
    const struct
    {
        std::vector<Patch> patches;
        std::vector<Station> grid;
    } stages[] = {{circuit::Shape(), circuit::Grid()}, {arena::Shape(), arena::Grid()}};
    for (const auto& stage : stages)
    {
        ASSERT_EQ(stage.grid.size(), 8u);
        for (const Station& place : stage.grid)
            EXPECT_NEAR(FloorBelow(stage.patches, place.At(0, 1)), 1.0f, 0.1f)
                << place.place.x << " " << place.place.z;
    }
}

// A lap ends where the grid stands just before, and no car starts behind another gate.
TEST(Shapes, TheGridStandsBeforeTheLastGate)
{
    const Station line = circuit::Gates().back();
    for (const Station& place : circuit::Grid())
    {
        const float ahead = Dot(line.place - place.place, line.forward);
        EXPECT_GT(ahead, 4.0f);
        EXPECT_LT(ahead, 50.0f);
    }
}
} // namespace
