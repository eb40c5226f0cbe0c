#include "world/water.h"

#include "physics/rigid_body.h"
#include "support/database.h"
#include "world/track.h"

#include <gtest/gtest.h>

namespace
{
// A cube of 0.4 m and 20 kg above, in or below the water.
class Water : public testing::Test
{
protected:
    Water()
    {
        track_.hasWater = true;
        shape_.box.half = {0.2f, 0.2f, 0.2f};
        shape_.SetInertia({0.03f, 0.03f, 0.03f});
        body_.shape = &shape_;
        body_.SetMass(20.0f);
    }

    bool Put(float height, const Vector3& velocity = {})
    {
        body_.ClearAccumulators();
        body_.pose.SetTranslation({0, height, 0});
        body_.linearVelocity = velocity;
        return ApplyWaterBuoyancy(body_);
    }

    const TestDatabase database_{"Settings.Ragdoll.Water {}"};
    Track track_;
    BodyShape shape_;
    RigidBody body_;
};
} // namespace

TEST_F(Water, CarriesFloatingBodies)
{
    constexpr float kWeight = 20.0f * 9.81f;
    EXPECT_FALSE(Put(0.21f));
    EXPECT_TRUE(Put(-3.0f));
    EXPECT_NEAR(body_.force.y, kWeight, 0.01f);
    EXPECT_TRUE(Put(0.0f));
    EXPECT_NEAR(body_.force.y, kWeight / 2, 0.01f);

    track_.hasWater = false;
    EXPECT_FALSE(Put(-3.0f));
}

TEST_F(Water, SlowsBodiesButNeverReversesThem)
{
    // 250 v² A: 40 N for each (m/s)².
    Put(-3.0f, {2, 0, 0});
    EXPECT_NEAR(body_.force.x, -160.0f, 0.1f);
    // At 80 m/s that would reverse the cube within a step of 0.01 s.
    Put(-3.0f, {80, 0, 0});
    EXPECT_GE(80.0f + body_.force.x * body_.inverseMass * 0.01f, -0.01f);
}
