#include "shapes/stage.h"

#include <gtest/gtest.h>

#include <cmath>

namespace
{
TEST(Shapes, StagesLieInTheWorldAndTheirGroundFacesUp)
{
    for (const Stage& stage : Stages())
        for (const Patch& patch : stage.shape())
        {
            // Kerbs have ends.
            const bool isFloor = !LookOf(patch.ground).isUpright && patch.ground != Ground::Kerb;
            for (const Corner& corner : patch.corners)
            {
                ASSERT_LE(std::abs(corner.position.x), kMapSide / 2) << stage.folder;
                ASSERT_LE(std::abs(corner.position.z), kMapSide / 2) << stage.folder;
                ASSERT_GT(corner.position.y, -25.0f) << stage.folder;
                ASSERT_LT(corner.position.y, 250.0f) << stage.folder;
                ASSERT_NEAR(Length(corner.normal), 1.0f, 1e-3f);
                ASSERT_TRUE(!isFloor || corner.normal.y > 0.3f)
                    << stage.folder << LookOf(patch.ground).picture;
            }
        }
}

// A lap ends where the grid stands just before, and no car starts behind another gate.
TEST(Shapes, TheGridStandsBeforeTheLastGate)
{
    for (const Stage& stage : Stages())
        for (const Station& place : stage.grid)
        {
            if (stage.gates.empty())
                break;
            const Station& line = stage.gates.back();
            const float ahead = Dot(line.place - place.place, line.forward);
            EXPECT_GT(ahead, 4.0f) << stage.folder;
            EXPECT_LT(ahead, 50.0f) << stage.folder;
        }
}
} // namespace
