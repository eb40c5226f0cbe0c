#include "physics/allocations.h"
#include "physics/hinge_joint.h"
#include "physics/limited_ball_joint.h"
#include "physics/random.h"
#include "physics/scene.h"
#include "physics/universal_joint.h"

#include <gtest/gtest.h>

namespace
{
#if defined(__SANITIZE_ADDRESS__)
constexpr int kRandomScenes = 60;
#else
constexpr int kRandomScenes = 1000;
#endif

float UnevenHeight(float x, float z)
{
    return 0.8f * std::sin(0.11f * x) * std::cos(0.13f * z) + 0.12f * std::sin(0.9f * x + 0.7f * z) +
           0.05f * std::sin(2.3f * x - 1.9f * z);
}

SceneBody& AddCar(PhysicsScene& scene, const Vector3& position)
{
    SceneBody& car = scene.Add({0.9f, 0.6f, 2.1f}, 1500.0f, position);
    car.body.flags |= BodyFlags::CarBody | BodyFlags::HeavyClass | BodyFlags::NeverSleeps;
    return car;
}

void JoinAtRandom(PhysicsScene& scene, Random& random, RigidBody& body, RigidBody* other)
{
    const Vector3 anchor = body.Position() + random.Point(0.6f);
    const Vector3 axis1 = Normalized(random.Point(1.0f)),
                  axis2 = Normalized(Cross(axis1, random.Point(1.0f)));
    const auto limit = [&](JointLimitMotor& motor)
    {
        motor.loStop = -random.Between(0.0f, 2.0f);
        motor.hiStop = random.Between(0.0f, 2.0f);
        motor.loBounce = motor.hiBounce = random.Between(0.0f, 0.5f);
        motor.velocity = random.Between(-3.0f, 3.0f);
        motor.maxForce = random.Chance(0.5f) ? random.Between(0.0f, 50.0f) : 0.0f;
    };
    switch (random.Below(other ? 3 : 2))
    {
    case 0:
    {
        HingeJoint& hinge = scene.Join<HingeJoint>(body, other);
        hinge.SetAnchor(anchor);
        hinge.SetAxis(axis1);
        hinge.SetReferenceRotation();
        limit(hinge.limit);
        break;
    }
    case 1:
    {
        UniversalJoint& universal = scene.Join<UniversalJoint>(body, other);
        universal.SetAnchor(anchor);
        universal.SetAxis1(axis1);
        universal.SetAxis2(axis2);
        universal.SetReferenceAngles();
        limit(universal.limit1);
        limit(universal.limit2);
        break;
    }
    case 2:
    {
        LimitedBallJoint& ball = scene.Join<LimitedBallJoint>(body, other);
        ball.SetAnchor(anchor);
        ball.SetAxis1(axis1);
        ball.SetAxis2(axis2);
        ball.FinishAxes();
        for (JointLimitMotor& motor : ball.limits)
            limit(motor);
        break;
    }
    }
}

// Bodies of all sizes, thrown together, some inside each other and some joined.
void Fill(PhysicsScene& scene, uint32_t seed)
{
    Random random(seed);
    const int count = 3 + random.Below(10);
    for (int i = 0; i < count; ++i)
    {
        const Vector3 half{random.Between(0.02f, 1.5f), random.Between(0.02f, 1.5f),
                           random.Between(0.02f, 1.5f)};
        const Vector3 place = random.Point(3.0f) + Vector3{0.0f, 3.0f, 0.0f};
        SceneBody& item = scene.Add(half, std::pow(10.0f, random.Between(-1.0f, 3.5f)), place);
        item.body.linearVelocity = random.Point(40.0f);
        item.body.angularVelocity = random.Point(20.0f);
        if (random.Chance(0.3f))
            item.body.flags |= BodyFlags::CarBody | BodyFlags::HeavyClass;
        if (random.Chance(0.3f))
            scene.world.DisableBody(item.body);
    }
    for (int i = 0; i < count / 3; ++i)
    {
        RigidBody& body = scene.Bodies()[random.Below(count)]->body;
        RigidBody& other = scene.Bodies()[random.Below(count)]->body;
        JoinAtRandom(scene, random, body, &other == &body ? nullptr : &other);
    }
}

// A driver of eleven bones, standing at this point: neck, waist, shoulders and hips are ball joints, elbows
// and knees are hinges.
void AddDriver(PhysicsScene& scene, const Vector3& feet)
{
    const size_t first = scene.Bodies().size();
    const auto bone = [&](const Vector3& half, float mass, const Vector3& place)
    { scene.Add(half, mass, feet + place).body.flags &= ~BodyFlags::MaySleep; };
    const auto body = [&](size_t i) -> RigidBody& { return scene.Bodies()[first + i]->body; };
    const auto limit = [](JointLimitMotor& motor, float low, float high)
    {
        motor.loStop = low;
        motor.hiStop = high;
        motor.maxForce = 5.0f;
        motor.stopErp = 0.8f;
        motor.fudge = 0.1f;
    };
    const auto ball = [&](size_t a, size_t b, const Vector3& place)
    {
        LimitedBallJoint& joint = scene.Join<LimitedBallJoint>(body(a), &body(b));
        joint.SetAnchor(feet + place);
        joint.SetAxis1({0, 1, 0});
        joint.SetAxis2({1, 0, 0});
        joint.FinishAxes();
        for (JointLimitMotor& motor : joint.limits)
            limit(motor, -0.8f, 0.8f);
    };
    const auto hinge = [&](size_t a, size_t b, const Vector3& place)
    {
        HingeJoint& joint = scene.Join<HingeJoint>(body(a), &body(b));
        joint.SetAnchor(feet + place);
        joint.SetAxis({1, 0, 0});
        joint.SetReferenceRotation();
        limit(joint.limit, -0.1f, 2.0f);
    };

    bone({0.10f, 0.12f, 0.10f}, 5.0f, {0.0f, 1.66f, 0.0f});
    bone({0.20f, 0.16f, 0.12f}, 20.0f, {0.0f, 1.34f, 0.0f});
    bone({0.18f, 0.14f, 0.11f}, 15.0f, {0.0f, 1.02f, 0.0f});
    ball(1, 0, {0.0f, 1.52f, 0.0f});
    ball(2, 1, {0.0f, 1.17f, 0.0f});
    for (const float side : {-1.0f, 1.0f})
    {
        const size_t arm = scene.Bodies().size() - first;
        bone({0.05f, 0.14f, 0.05f}, 3.0f, {0.27f * side, 1.34f, 0.0f});
        bone({0.04f, 0.14f, 0.04f}, 2.0f, {0.27f * side, 1.04f, 0.0f});
        bone({0.07f, 0.21f, 0.07f}, 8.0f, {0.10f * side, 0.66f, 0.0f});
        bone({0.05f, 0.20f, 0.05f}, 4.0f, {0.10f * side, 0.23f, 0.0f});
        ball(1, arm, {0.27f * side, 1.47f, 0.0f});
        hinge(arm, arm + 1, {0.27f * side, 1.19f, 0.0f});
        ball(2, arm + 2, {0.10f * side, 0.88f, 0.0f});
        hinge(arm + 2, arm + 3, {0.10f * side, 0.44f, 0.0f});
    }
}
} // namespace

TEST(Scenes, ThrownDriversHoldTogetherAndLieDown)
{
    PhysicsScene ground;
    ground.SetGround(64, 2.0f, UnevenHeight);
    for (uint32_t seed = 0; seed < 10; ++seed)
    {
        Random random(seed);
        PhysicsScene scene;
        scene.SetGroundOf(ground);
        AddDriver(scene, {0.0f, 3.0f, 0.0f});
        const Vector3 speed = random.Point(10.0f) + Vector3{0.0f, -15.0f, 0.0f}, spin = random.Point(8.0f);
        for (const auto& bone : scene.Bodies())
        {
            bone->body.linearVelocity =
                speed + Cross(spin, bone->body.Position() - Vector3{0.0f, 4.0f, 0.0f});
            bone->body.angularVelocity = spin;
        }
        scene.Run(7.0f);
        if (seed == 1)
            scene.Draw("physics-driver", scene.Bodies()[1]->body.Position() + Vector3{1.5f, 1.2f, -1.5f},
                       scene.Bodies()[1]->body.Position());

        const Vector3 chest = scene.Bodies()[1]->body.Position();
        for (const auto& bone : scene.Bodies())
        {
            const Vector3 place = bone->body.Position();
            EXPECT_LT(Length(place - chest), 1.5f) << seed;
            EXPECT_LT(Length(bone->body.linearVelocity), 0.5f) << seed;
            EXPECT_NEAR(place.y, UnevenHeight(place.x, place.z), 0.6f) << seed;
        }
    }
}

TEST(Scenes, RandomOnesStayFinite)
{
    PhysicsScene ground;
    ground.SetGround(16, 2.0f, UnevenHeight);
    for (int seed = 0; seed < kRandomScenes; ++seed)
    {
        PhysicsScene scene;
        scene.SetGroundOf(ground);
        Fill(scene, seed);
        scene.Run(1.0f);
        ASSERT_TRUE(scene.IsFinite()) << "seed " << seed;
    }
}

TEST(Scenes, RepeatBitByBit)
{
    const auto run = []
    {
        PhysicsScene scene;
        scene.SetGround(16, 2.0f, UnevenHeight);
        Fill(scene, 42);
        Fill(scene, 43);
        scene.Run(5.0f);
        return scene.State();
    };
    EXPECT_EQ(run(), run());
}

TEST(Scenes, CarsCrossUnevenGroundWithoutFallingOrTripping)
{
    PhysicsScene scene;
    scene.SetGround(160, 1.5f, UnevenHeight); // 51,200 triangles
    for (PhysicsSurface& surface : scene.surfaces)
        surface.bodyFriction = 0.3f;
    for (int i = 0; i < 20; ++i)
        AddCar(scene, {10.0f * i - 95.0f, 2.5f, -100.0f + i});
    for (int step = 0; step < 1000; ++step)
    {
        for (const auto& car : scene.Bodies())
            car->push = {0.0f, 0.0f, 3000.0f * (12.0f - car->body.linearVelocity.z)};
        scene.world.Step();
        if (step == 600)
            scene.Draw("physics-uneven-ground", {-60, 30, -40}, {0, 0, 5});
        for (const auto& car : scene.Bodies())
        {
            const Vector3 place = car->body.Position();
            ASSERT_GT(place.y - UnevenHeight(place.x, place.z), 0.2f) << "step " << step << " at " << place.x;
            ASSERT_GT(car->body.pose[1][1], 0.5f) << "step " << step << " at " << place.x;
        }
    }
    for (const auto& car : scene.Bodies())
        EXPECT_GT(car->body.Position().z, -10.0f);
}

TEST(Scenes, LevelGroundHasNoSeams)
{
    PhysicsScene scene;
    scene.SetGround(160, 1.5f, [](float, float) { return 0.0f; });
    for (PhysicsSurface& surface : scene.surfaces)
        surface.bodyFriction = 0.0f;
    SceneBody& car = AddCar(scene, {0.3f, 0.59f, -100.0f});
    scene.Run(0.5f);
    car.body.linearVelocity.z = 20.0f;
    for (int step = 0; step < 900; ++step)
    {
        scene.world.Step();
        ASSERT_LT(std::fabs(car.body.linearVelocity.y), 0.15f) << step;
    }
    EXPECT_NEAR(car.body.linearVelocity.z, 20.0f * std::exp(-0.09f), 0.02f); // only damping slows it
}

// There are enough contacts for each body to carry those above and to be carried by the ground.
TEST(Scenes, AHeapNeitherFallsThroughTheGroundNorIntoItself)
{
    PhysicsScene scene;
    scene.SetFlatGround();
    constexpr int kSide = 10, kLayers = 10;
    constexpr float kCrate = 0.5f;
    for (int i = 0; i < kSide * kSide * kLayers; ++i)
    {
        const int layer = i / (kSide * kSide), place = i % (kSide * kSide);
        scene.Add({kCrate / 2, kCrate / 2, kCrate / 2}, 20.0f,
                  {1.004f * kCrate * (place % kSide), kCrate * (0.5f + 0.996f * layer),
                   1.004f * kCrate * (place / kSide)});
    }
    scene.Run(5.0f);
    int inside = 0;
    for (const auto& crate : scene.Bodies())
    {
        const Vector3 place = crate->body.Position();
        EXPECT_GT(place.y, 0.0f);
        inside += static_cast<int>(std::ranges::count_if(
            scene.Bodies(), [&](const auto& other)
            { return other != crate && Length(other->body.Position() - place) < 0.7f * kCrate; }));
    }
    EXPECT_LT(inside, 20);
}

TEST(Scenes, SteadyStepsDoNotAllocate)
{
    PhysicsScene scene;
    scene.SetGround(32, 2.0f, UnevenHeight);
    for (int i = 0; i < 4; ++i)
        Fill(scene, 100 + i);
    for (int i = 0; i < 4; ++i)
        AddCar(scene, {6.0f * i - 9.0f, 2.0f, -12.0f}).push = {0.0f, 0.0f, 6000.0f};
    scene.Run(3.0f);
    const size_t before = Allocations();
    scene.Run(3.0f);
    EXPECT_EQ(Allocations(), before);
    EXPECT_FALSE(scene.world.SimulatedBodies().empty());
    scene.Draw("physics-heap", {-14, 9, -18}, {0, 1, 0});
}
