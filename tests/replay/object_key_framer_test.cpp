#include "replay/object_key_framer.h"

#include "physics/physics_world.h"
#include "physics/rigid_body.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <vector>

namespace
{
// Balls without ground: one falls from the start, one is kicked away later, one stays, and one is carried
// along and then dropped.
constexpr size_t kBalls = 4;
struct FallingBalls
{
    FallingBalls()
    {
        shape.box.half = {0.1f, 0.1f, 0.1f};
        shape.SetInertia({1, 1, 1});
        for (size_t i = 0; i < balls.size(); ++i)
        {
            RigidBody& ball = balls[i];
            ball.SetMass(1.0f);
            ball.shape = &shape;
            ball.preStepCallback = [](float, void* self) { static_cast<RigidBody*>(self)->force.y -= 9.81f; };
            ball.userData = &ball;
            world.AddBody(ball);
        }
        framer.SetObjects(std::array{&balls[0], &balls[1], &balls[2], &balls[3]});
        Place();
    }
    ~FallingBalls()
    {
        for (RigidBody& ball : balls)
            world.RemoveBody(ball);
    }

    void Place()
    {
        for (size_t i = 0; i < balls.size(); ++i)
        {
            Matrix4 pose;
            pose.SetTranslation({5.0f * static_cast<float>(i), 100, 0});
            world.DisableBody(balls[i]);
            balls[i].SetPose(pose);
            balls[i].ClearAccumulators();
            if (i > 0)
                balls[i].flags |= BodyFlags::Untouched;
            world.UpdateBodyBounds(balls[i]);
        }
        world.EnableBody(balls[0]);
    }

    // Their positions at each of 200 steps.
    template <typename Step> std::vector<std::array<Vector3, kBalls>> Run(Step step)
    {
        std::vector<std::array<Vector3, kBalls>> ways;
        for (int time = 0; time < 2000; time += 10)
        {
            step(time);
            world.Step();
            std::ranges::transform(balls, ways.emplace_back().begin(), &RigidBody::Position);
        }
        return ways;
    }

    PhysicsWorld world;
    BodyShape shape;
    std::array<RigidBody, kBalls> balls;
    ObjectKeyFramer framer;
};
} // namespace

TEST(ObjectKeyFramer, MovesObjectsAsTheyMoved)
{
    FallingBalls scene;
    const auto live = scene.Run(
        [&](int time)
        {
            if (time == 500)
                for (const int released : {1, 3})
                {
                    scene.world.EnableBody(scene.balls[released]);
                    scene.balls[released].flags &= ~BodyFlags::Untouched;
                }
            if (time == 500)
                scene.balls[1].linearVelocity = {0, 3, 0};
            if (time < 500)
                scene.balls[3].pose.SetTranslation(scene.balls[3].Position() + Vector3{0.1f, 0, 0});
            scene.framer.Record(time);
        });
    EXPECT_EQ(scene.framer.count, 10u) << "one in 200 ms";

    scene.Place();
    scene.framer.BeginPlaying();
    const auto replayed = scene.Run([&](int time) { scene.framer.Play(scene.world, time); });
    for (size_t step = 0; step < 180; ++step) // the last key is at 1800 ms
        for (size_t i = 0; i < kBalls; ++i)
        {
            // A ball released between two keys reaches its position by the second one.
            const float allowed = i % 2 == 1 && step >= 40 && step < 60 ? 0.6f : 0.02f;
            ASSERT_LT(Length(live[step][i] - replayed[step][i]), allowed)
                << "ball " << i << ", step " << step;
        }
}

TEST(ObjectKeyFramer, RecordsNothingWithoutObjects)
{
    PhysicsWorld world;
    ObjectKeyFramer framer;
    framer.BeginRecording();
    framer.Record(0);
    framer.BeginPlaying();
    framer.Play(world, 0);
    EXPECT_EQ(framer.count, 0u);
}
