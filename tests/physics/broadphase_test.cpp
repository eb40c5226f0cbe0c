#include "physics/broadphase.h"

#include "physics/random.h"
#include "physics/scene.h"

#include <gtest/gtest.h>

#include <algorithm>

#include <limits>
#include <set>

namespace
{
using Pairs = std::set<std::pair<int, int>>; // body indices

Pairs PairsOf(Broadphase& broadphase, const std::vector<std::unique_ptr<SceneBody>>& bodies)
{
    Pairs pairs;
    broadphase.BeginStep();
    for (const auto& body : bodies)
        if (body->body.number >= 0)
            broadphase.ForEachPair(body->body,
                                   [&](RigidBody& other, const Broadphase::Pair& pair)
                                   {
                                       EXPECT_TRUE(pair.body1 == &other || pair.body2 == &other);
                                       EXPECT_TRUE(
                                           pairs.insert(std::minmax(body->body.number, other.number)).second);
                                       return true;
                                   });
    return pairs;
}

// Pairs closer than the slack, seen from above.
Pairs NearPairs(const std::vector<std::unique_ptr<SceneBody>>& bodies, float slack)
{
    Pairs pairs;
    for (const auto& a : bodies)
        for (const auto& b : bodies)
        {
            if (a->body.number < 0 || b->body.number <= a->body.number)
                continue;
            if (a->body.ownerId != 0 && a->body.ownerId == b->body.ownerId)
                continue;
            const Box boxA = BodyBoundsInFrame(a->body.pose, a->shape.box);
            const Box boxB = BodyBoundsInFrame(b->body.pose, b->shape.box);
            if (std::fabs(boxA.centre.x - boxB.centre.x) <= boxA.half.x + boxB.half.x + slack &&
                std::fabs(boxA.centre.z - boxB.centre.z) <= boxA.half.z + boxB.half.z + slack)
                pairs.insert(std::minmax(a->body.number, b->body.number));
        }
    return pairs;
}
} // namespace

TEST(Broadphase, FindsAllPairsWhateverMoves)
{
    Random random(1);
    Broadphase broadphase;
    Matrix4 frame; // of a track that is not centred on the origin
    frame.SetTranslation({300, 0, -200});
    broadphase.SetFrame(frame);
    std::vector<std::unique_ptr<SceneBody>> bodies;
    std::vector<RigidBody*> moving;
    for (int i = 0; i < 120; ++i)
    {
        // Some are as wide as a bridge, and some start inside others.
        const float size = i % 20 == 0 ? 25.0f : random.Between(0.1f, 3.0f);
        bodies.push_back(
            std::make_unique<SceneBody>(Vector3{size, 0.5f, random.Between(0.1f, size)}, 1.0f, Vector3{}));
        bodies.back()->body.SetPose(random.Pose(60.0f));
        bodies.back()->body.ownerId = i % 7 == 0 ? 5 : 0;
    }
    for (int step = 0; step < 300; ++step)
    {
        moving.clear();
        for (const auto& item : bodies)
        {
            RigidBody& body = item->body;
            if (body.number < 0)
                broadphase.Insert(body);
            else if (random.Chance(0.02f))
                broadphase.Remove(body);
            else if (random.Chance(0.5f))
            {
                const Vector3 place = body.Position() + random.Point(random.Chance(0.05f) ? 60.0f : 0.5f);
                body.pose.SetTranslation(place);
                if (random.Chance(0.1f))
                    broadphase.Update(body);
                else
                    moving.push_back(&body);
            }
        }
        broadphase.UpdateAll(moving);

        // Contacts within the rounding error may go either way.
        const Pairs found = PairsOf(broadphase, bodies);
        const Pairs certain = NearPairs(bodies, -0.005f), possible = NearPairs(bodies, 0.005f);
        ASSERT_TRUE(std::ranges::includes(found, certain)) << step;
        ASSERT_TRUE(std::ranges::includes(possible, found)) << step;
    }
}

TEST(Broadphase, SurvivesBodiesWithInvalidPositions)
{
    PhysicsScene scene;
    const RigidBody& crate = scene.Add({1, 1, 1}, 1.0f, {0, 0, 0}).body;
    SceneBody& lost = scene.Add({1, 1, 1}, 1.0f, {0.5f, 0, 0});
    for (const float place : {std::numeric_limits<float>::quiet_NaN(), 1e30f, -1e30f, 0.5f})
    {
        lost.body.pose.SetTranslation({place, place, place});
        lost.body.flags |= BodyFlags::PoseChanged;
        scene.world.UpdateBodyBounds(lost.body);
        RigidBody* found[4] = {};
        EXPECT_EQ(scene.world.QueryBodiesInSphere(found, {0, 0, 0}, 2.0f), place == 0.5f ? 2 : 1) << place;
        EXPECT_EQ(std::ranges::count(found, &crate), 1);
    }
}

TEST(Broadphase, SpheresFindWideBodies)
{
    PhysicsScene scene;
    const RigidBody& bridge = scene.Add({40, 1, 3}, 1.0f, {0, 0, 0}).body;
    scene.Add({1, 1, 1}, 1.0f, {0, 9, 0});
    RigidBody* found[4] = {};
    EXPECT_EQ(scene.world.QueryBodiesInSphere(found, {-38, 0, 0}, 1.0f), 1);
    EXPECT_EQ(found[0], &bridge);
    EXPECT_EQ(scene.world.QueryBodiesInSphere(found, {0, 5, 0}, 5.0f), 2);
    EXPECT_EQ(scene.world.QueryBodiesInSphere({found, 1}, {0, 5, 0}, 5.0f), 1);
}
