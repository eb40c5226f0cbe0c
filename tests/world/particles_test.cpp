#include "core/mersenne_twister.h"
#include "world/particle_lists.h"

#include <gtest/gtest.h>

namespace
{
ParticleCamera CameraAlongZ()
{
    ParticleCamera camera;
    camera.right = {1, 0, 0};
    camera.up = {0, 1, 0};
    camera.forward = {0, 0, 1};
    camera.nearDistance = 1;
    camera.farDistance = 101;
    camera.range = 100;
    camera.nearPoint = {0, 0, 1};
    camera.sizeScale = 500;
    camera.frustum = Frustum::FromMatrix(BuildProjectionMatrix({-1, 1, -1, 1, 1, 101}));
    return camera;
}

Particle At(const Vector3& position, float size = 0.5f)
{
    Particle p;
    p.position = position;
    p.size = size;
    p.lifeRate = 0.1f;
    return p;
}
} // namespace

TEST(Particles, AreDrawnFromFarToNearWithinTheBudget)
{
    const ParticleCamera camera = CameraAlongZ();
    ParticleView view;
    view.sprites = {At({0, 0, 5}),   At({0, 0, 50}),  At({0, 0, 20}),       At({0, 0, -3}),
                    At({0, 0, 200}), At({0, 80, 20}), At({0, 0, 60}, 0.05f)};
    view.sprites.push_back(At({0, 0, 10}));
    view.sprites.back().life = 1.01f;
    ParticleSorter sorter;
    const ParticleSorter::Result all = sorter.Sort(view, camera, {}, 5);
    // Particles behind the camera or beside the view live on; dead, distant and tiny ones are gone.
    EXPECT_EQ(all.first, 2u);
    EXPECT_EQ(all.count, 3u);
    ASSERT_EQ(view.sprites.size(), 5u);
    EXPECT_EQ(view.sprites[2].position.z, 50);
    EXPECT_EQ(view.sprites[3].position.z, 20);
    EXPECT_EQ(view.sprites[4].position.z, 5);

    // The nearest one alone covers 0.01 of the screen, the others a tenth of that.
    EXPECT_EQ(sorter.Sort(view, camera, {}, 0.005f).count, 2u);
    EXPECT_EQ(view.sprites.size(), 5u) << "particles that are not drawn live on";
}

// Each call makes at most one step; what a long frame misses follows in the next calls.
TEST(Particles, TheirClockCatchesUpStepByStep)
{
    ParticleClock clock;
    EXPECT_FALSE(clock.Advance(30));
    EXPECT_NEAR(clock.toNextStep, 0.01f, 1e-6f);
    EXPECT_TRUE(clock.Advance(100));
    EXPECT_TRUE(clock.Advance(10));
    EXPECT_TRUE(clock.Advance(0));
    EXPECT_FALSE(clock.Advance(0));
    EXPECT_EQ(clock.tick, 3u);
}
