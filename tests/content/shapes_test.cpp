#include "shapes/circuit.h"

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

// The finish stays under its arch, and the first gate is the one that was the last but one.
TEST(Shapes, ACircuitCanBeDrivenTheOtherWayRound)
{
    Circuit circuit{.folder = "here",
                    .points = {{0, 0, 0}, {100, 0, 0}, {130, 2, 60}, {60, 4, 120}, {-20, 0, 70}}};
    const Stage there = MakeCircuit(circuit);
    circuit.isReversed = true;
    const Stage back = MakeCircuit(circuit);
    ASSERT_EQ(there.gates.size(), 4u);
    for (const auto& [a, b] : {std::pair{3, 3}, {0, 2}, {1, 1}, {2, 0}})
    {
        EXPECT_LT(Length(there.gates[a].place - back.gates[b].place), 2.0f) << a;
        EXPECT_LT(Dot(there.gates[a].forward, back.gates[b].forward), -0.99f) << a;
    }
    EXPECT_GT(Dot(back.gates[3].place - back.grid[0].place, back.grid[0].forward), 4.0f);
}
} // namespace
