#include "physics/hinge_joint.h"
#include "physics/scene.h"

#include <gtest/gtest.h>

#include <limits>

namespace
{
const Vector3 kHalf{0.5f, 0.5f, 0.5f};

// A resting prop in mid-air, and a car that approaches along x.
class Hit : public ::testing::Test
{
protected:
    SceneBody& AddProp(const Vector3& place, float mass = 1500.0f)
    {
        SceneBody& prop = scene.Add(kHalf, mass, place);
        scene.world.DisableBody(prop.body);
        prop.body.flags |= BodyFlags::Untouched;
        prop.body.preStepCallback = nullptr;
        return prop;
    }
    SceneBody& AddCar(float speed, float mass = 1500.0f)
    {
        SceneBody& car = scene.Add(kHalf, mass, {-0.99f, 0.0f, 0.0f});
        car.body.preStepCallback = nullptr;
        car.body.linearVelocity.x = speed;
        return car;
    }

    PhysicsScene scene;
};
} // namespace

TEST_F(Hit, FreesARestingPropWhenItIsHardEnough)
{
    for (const float speed : {1.2f, 1.3f})
    {
        PhysicsScene fresh;
        SceneBody& prop = fresh.Add(kHalf, 100.0f, {0, 0, 0});
        SceneBody& car = fresh.Add(kHalf, 100.0f, {-0.99f, 0, 0});
        prop.body.preStepCallback = car.body.preStepCallback = nullptr;
        fresh.world.DisableBody(prop.body);
        prop.body.reactivationThreshold = 0.2f;
        int woken = 0;
        prop.body.userData = &woken;
        prop.body.wokenCallback = [](float, void* count) { ++*static_cast<int*>(count); };
        car.body.linearVelocity.x = speed;
        fresh.world.Step();

        const bool isFreed = speed > 1.25f;
        EXPECT_EQ(prop.body.Has(BodyFlags::Simulated), isFreed);
        EXPECT_FALSE(prop.body.Has(BodyFlags::Woken));
        EXPECT_EQ(woken, isFreed);
        EXPECT_EQ(prop.body.wakeThreshold, isFreed ? 0.2f : 1.25f);
        // A prop that does not give way acts as a wall.
        EXPECT_EQ(prop.body.linearVelocity.x > 0.1f, isFreed);
        EXPECT_EQ(car.body.linearVelocity.x < 0.0f, !isFreed);
    }
}

TEST_F(Hit, FreesTheWholeGroupAndCreditsTheCar)
{
    SceneBody &near = AddProp({0, 0, 0}), &far = AddProp({0, 0, 5});
    SceneBody& plain = AddProp({0, 0, 10});
    BodyGroup group;
    for (SceneBody* prop : {&near, &far, &plain})
        group.Add(prop->body);
    near.body.bonusType = far.body.bonusType = 3;

    SceneBody& car = AddCar(10.0f);
    std::vector<RigidBody*> touched;
    car.body.creditBody = &car.body;
    car.body.userData = &touched;
    car.body.touchCallback = [](RigidBody* body, void* list)
    { static_cast<std::vector<RigidBody*>*>(list)->push_back(body); };
    scene.world.Step();
    scene.world.Step();

    for (const SceneBody* prop : {&near, &far, &plain})
    {
        EXPECT_TRUE(prop->body.Has(BodyFlags::Simulated));
        EXPECT_EQ(prop->body.group, nullptr);
        EXPECT_EQ(prop->body.creditBody, &car.body);
    }
    EXPECT_EQ(touched,
              (std::vector{&far.body, &near.body})); // newest first, each once, and only with a bonus
}

TEST_F(Hit, MovesBodiesJoinedToTheProp)
{
    SceneBody &prop = AddProp({0, 0, 0}), &partner = AddProp({0, 2, 0});
    HingeJoint& hinge = scene.Join<HingeJoint>(prop.body, &partner.body);
    hinge.SetAnchor({0, 1, 0});
    hinge.SetAxis({0, 0, 1});
    hinge.SetReferenceRotation();
    AddCar(20.0f);
    scene.Run(0.05f);
    EXPECT_TRUE(partner.body.Has(BodyFlags::Simulated));
    EXPECT_GT(Length(partner.body.linearVelocity), 0.1f);
    EXPECT_LT(Length(hinge.anchor.anchor1 - Vector3{0, 1, 0}), 1e-4f);
}

TEST_F(Hit, PassesTriggersAndReportsThem)
{
    SceneBody& gate = AddProp({0, 0, 0});
    gate.body.flags |= BodyFlags::Trigger;
    SceneBody& car = AddCar(10.0f);
    scene.Run(0.2f);
    EXPECT_TRUE(gate.body.Has(BodyFlags::Triggered));
    EXPECT_FALSE(gate.body.Has(BodyFlags::Simulated));
    EXPECT_NEAR(car.body.linearVelocity.x, 10.0f, 0.1f);
}

// A car feels a fifth of a loose prop, and all of a fixed or a light one.
TEST_F(Hit, CarsKeepTheirSpeedAgainstLooseProps)
{
    const auto speedLostTo = [](float mass, bool isJointed, float contactMassScale)
    {
        PhysicsScene fresh;
        SceneBody& prop = fresh.Add(kHalf, mass, {0, 0, 0});
        SceneBody& car = fresh.Add(kHalf, 1500.0f, {-0.99f, 0, 0});
        SceneBody& anchor = fresh.Add(kHalf, 1.0f, {0, 50, 0});
        for (SceneBody* body : {&prop, &car, &anchor})
            body->body.preStepCallback = nullptr;
        if (isJointed)
            fresh.Join<HingeJoint>(anchor.body, &prop.body).flags &= ~JointFlags::Enabled;
        car.body.flags |= BodyFlags::HeavyClass;
        car.body.contactMassScale = contactMassScale;
        car.body.linearVelocity.x = 10.0f;
        fresh.world.Step();
        return 10.0f - car.body.linearVelocity.x;
    };
    const float full = speedLostTo(800.0f, false, 1.0f);
    EXPECT_LT(speedLostTo(800.0f, false, 0.2f), 0.4f * full);
    EXPECT_FLOAT_EQ(speedLostTo(800.0f, true, 0.2f), full);
    EXPECT_FLOAT_EQ(speedLostTo(20.0f, false, 0.2f), speedLostTo(20.0f, false, 1.0f));
}

TEST_F(Hit, LeavesRecordsOnBothSides)
{
    ContactArray carHits, propHits;
    carHits.reserve(1);
    propHits.reserve(1);
    SceneBody& prop = AddProp({0, 0, 0}, 500.0f);
    SceneBody& car = AddCar(10.0f, 1500.0f);
    for (const auto& [body, hits] : {std::pair{&prop, &propHits}, std::pair{&car, &carHits}})
    {
        body->body.flags |= BodyFlags::RecordsBodyHits;
        body->body.collisionRecords = hits;
    }
    scene.world.Step();
    scene.Run(0.1f); // by now the lists are full, and must not grow
    ASSERT_EQ(carHits.size(), 1u);
    ASSERT_EQ(propHits.size(), 1u);
    const CollisionContact &byCar = carHits[0], &byProp = propHits[0];
    EXPECT_EQ(byCar.other, &prop.body);
    EXPECT_EQ(byProp.other, &car.body);
    EXPECT_NEAR(byCar.impulse, 500.0f * 1500.0f / 2000.0f * 10.0f, 10.0f);
    EXPECT_FLOAT_EQ(byProp.impulse, byCar.impulse);
    // All of the speed was the car's.
    EXPECT_FLOAT_EQ(byCar.share, 0.0f);
    EXPECT_FLOAT_EQ(byProp.share, 2.0f);
    EXPECT_NEAR(byCar.normal.x, -1.0f, 1e-4f); // towards each body
    EXPECT_NEAR(byProp.normal.x, 1.0f, 1e-4f);
    EXPECT_NEAR(byCar.position.x, 0.5f, 0.02f); // in its own frame
    EXPECT_NEAR(byProp.position.x, -0.5f, 0.02f);
    EXPECT_NEAR(byCar.velocity.x, 10.0f, 0.1f);
}

namespace
{
std::vector<ImpactEvent> heard;
}

TEST_F(Hit, IsHeardFromTheTrackAndFromBodies)
{
    scene.SetFlatGround();
    scene.world.contactCallback = [](const ImpactEvent& event) { heard.push_back(event); };
    heard.clear();
    for (int i = 0; i < 30; ++i)
    {
        SceneBody& crate = scene.Add(kHalf, 10.0f, {3.0f * (i % 6) + 1.0f, 0.52f, 3.0f * (i / 6) + 1.0f});
        crate.body.collisionSound = i % 2 ? 7 : 0;
        crate.body.linearVelocity.y = i == 1 ? -2.9f : -6.0f; // the second one hits too softly
    }
    scene.Run(0.02f);
    EXPECT_EQ(heard.size(), 14u); // those with a sound
    EXPECT_EQ(scene.world.impactEvents.size(), 14u);
    for (const ImpactEvent& event : heard)
    {
        EXPECT_EQ(event.sound1, 7);
        EXPECT_EQ(event.sound2, 2);
        EXPECT_NEAR(event.speed, 6.0f, 0.2f);
    }

    heard.clear();
    PhysicsScene air;
    air.world.contactCallback = scene.world.contactCallback;
    SceneBody& a = air.Add(kHalf, 10.0f, {0, 0, 0});
    SceneBody& b = air.Add(kHalf, 10.0f, {0.99f, 0, 0});
    a.body.linearVelocity.x = 5.0f;
    a.body.flags |= BodyFlags::ImpactEvents;
    a.body.collisionSound = 3;
    b.body.collisionSound = 4;
    air.world.Step();
    ASSERT_EQ(heard.size(), 1u);
    EXPECT_EQ(heard[0].sound1 + heard[0].sound2, 7);
    EXPECT_NEAR(heard[0].speed, 5.0f, 0.1f);
    EXPECT_TRUE(air.world.impactEvents.empty());
}

TEST(World, ListsAndCallbacksFollowTheBodies)
{
    PhysicsScene scene;
    std::vector<std::unique_ptr<SceneBody>> bodies;
    int moved = 0;
    for (int i = 0; i < 3; ++i)
    {
        bodies.push_back(std::make_unique<SceneBody>(kHalf, 1.0f, Vector3{3.0f * i, 0, 0}));
        RigidBody& body = bodies.back()->body;
        body.userData = &moved;
        body.preStepCallback = nullptr;
        body.movedCallback = [](float, void* count) { ++*static_cast<int*>(count); };
        scene.world.EnableBody(body); // not in the world yet
        EXPECT_FALSE(body.Has(BodyFlags::Simulated));
        scene.world.AddBody(body);
        scene.world.AddBody(body);
        scene.world.EnableBody(body);
        scene.world.EnableBody(body);
    }
    EXPECT_EQ(scene.world.SimulatedBodies().size(), 3u);
    scene.Run(0.03f);
    scene.world.RemoveBody(bodies[1]->body);
    scene.world.RunMovedCallbacks();
    EXPECT_EQ(moved, 2); // once for all steps
    scene.world.DisableBody(bodies[0]->body);
    scene.world.UpdateBodyBounds(bodies[0]->body);
    scene.world.RunMovedCallbacks();
    EXPECT_EQ(moved, 2); // it has not moved
    bodies[0]->body.flags |= BodyFlags::PoseChanged;
    scene.world.UpdateBodyBounds(bodies[0]->body);
    scene.world.RunMovedCallbacks();
    EXPECT_EQ(moved, 3);
    for (const auto& body : bodies)
        scene.world.RemoveBody(body->body);
    EXPECT_TRUE(scene.world.SimulatedBodies().empty());
}

// As a car does when a wheel's spring bottoms out.
TEST(World, OwnersMayAddTheirOwnContacts)
{
    for (const float restitution : {0.0f, 0.5f})
    {
        PhysicsScene scene;
        struct Held
        {
            PhysicsWorld& world;
            RigidBody& body;
            float restitution;
        } held{scene.world, scene.Add(kHalf, 10.0f, {0, 0.5f, 0}).body, restitution};
        held.body.preStepCallback = nullptr;
        held.body.userData = &held;
        held.body.afterMeshContactsCallback = [](float, void* userData)
        {
            const Held& h = *static_cast<Held*>(userData);
            h.world.AddProbeContact(h.body.Position() - Vector3{0, 0.5f, 0}, {0, 1, 0}, h.body, 0.0f,
                                    h.restitution);
        };
        held.body.linearVelocity = {3.0f, -2.0f, 0.0f};
        scene.world.Step();
        EXPECT_NEAR(held.body.linearVelocity.y, 2.0f * restitution, 0.05f);
        EXPECT_NEAR(held.body.linearVelocity.x, 3.0f, 0.01f) << "without friction";
    }
}

TEST(World, BodiesFallAsleep)
{
    const struct
    {
        const char* name;
        uint32_t flags;
        float speed;
        int steps; // until it rests; 0 for never
    } cases[] = {
        {"quiet", BodyFlags::MaySleep, 0.1f, 13},
        {"never quiet", BodyFlags::MaySleep, 0.3f, 2001},
        {"not allowed to", 0, 0.0f, 0},
        {"must not", BodyFlags::MaySleep | BodyFlags::NeverSleeps, 0.0f, 0},
    };
    for (const auto& c : cases)
    {
        PhysicsScene scene;
        RigidBody& body = scene.Add(kHalf, 1.0f, {0, 0, 0}).body;
        body.preStepCallback = nullptr;
        body.flags = (body.flags & ~BodyFlags::MaySleep) | c.flags;
        body.linearVelocity.x = c.speed;
        int steps = 0;
        while (body.Has(BodyFlags::Simulated) && steps < 2100)
        {
            scene.world.Step();
            ++steps;
        }
        EXPECT_EQ(steps, c.steps ? c.steps : 2100) << c.name;
    }
}

TEST(World, BodiesAndJointsMayEndInAnyOrder)
{
    auto hinge = std::make_unique<HingeJoint>();
    auto first = std::make_unique<SceneBody>(kHalf, 1.0f, Vector3{});
    auto second = std::make_unique<SceneBody>(kHalf, 1.0f, Vector3{});
    hinge->Attach(first->body, &second->body);
    first.reset();
    EXPECT_FALSE(hinge->IsEnabled());
    EXPECT_EQ(hinge->body2, &second->body);
    hinge.reset();
    EXPECT_TRUE(second->body.jointNodes.empty());
}

// Even if the spin is NaN, the pose stays valid.
TEST(World, SpinIsLimited)
{
    for (const float y : {-25.0f, std::numeric_limits<float>::quiet_NaN()})
    {
        SceneBody item(kHalf, 1.0f, {});
        item.body.angularVelocity = {25.0f, y, 0.0f};
        item.body.IntegrateFree(0.01f);
        EXPECT_FLOAT_EQ(item.body.angularVelocity.y, -20.0f * (1.0f - 0.0005f));
        EXPECT_NEAR(Length(item.body.pose.Row(0)), 1.0f, 1e-5f);
    }
}
