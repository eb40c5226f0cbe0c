#include "physics/scene.h"

#include <gtest/gtest.h>

TEST(Motion, CratesStackAndStay)
{
    PhysicsScene scene;
    scene.SetFlatGround();
    for (int i = 0; i < 4; ++i)
        scene.Add({0.5f, 0.5f, 0.5f}, 50.0f, {3.0f, 0.5f + 1.001f * i, 2.0f});
    scene.Run(25.0f);
    scene.Draw("physics-stack", {9, 4, -6}, {3, 1.5f, 2});
    EXPECT_TRUE(scene.world.SimulatedBodies().empty());
    for (int i = 0; i < 4; ++i)
    {
        const RigidBody& crate = scene.Bodies()[i]->body;
        EXPECT_LT(Length(crate.Position() - Vector3{3.0f, 0.5f + i, 2.0f}), 0.3f) << i;
        EXPECT_GT(crate.pose[1][1], 0.99f) << i;
    }
}
