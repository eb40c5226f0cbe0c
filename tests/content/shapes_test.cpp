#include "shapes/arena.h"
#include "shapes/circuit.h"

#include <gtest/gtest.h>

#include <cmath>

namespace
{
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
