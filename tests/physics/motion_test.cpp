#include "physics/hinge_joint.h"
#include "physics/limited_ball_joint.h"
#include "physics/scene.h"
#include "physics/universal_joint.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace
{
constexpr float kPi = std::numbers::pi_v<float>;
const Vector3 kCrate{0.5f, 0.5f, 0.5f};
} // namespace

TEST(Motion, FallsByGravityAndDamping)
{
    PhysicsScene scene;
    const RigidBody& body = scene.Add(kCrate, 20.0f, {0.0f, 0.0f, 0.0f}).body;
    scene.Run(3.0f);
    // dv/dt = g - c v; a step moves with its final speed, half a step ahead of the formula.
    const double c = 0.01, t = 3.0, speed = kGravity / c * (1.0 - std::exp(-c * t));
    EXPECT_NEAR(-body.linearVelocity.y, speed, 0.01);
    EXPECT_NEAR(-body.Position().y, (kGravity * t - speed) / c + speed * 0.005, 0.02);
}

TEST(Motion, SlidesAsFarAsFrictionAllows)
{
    PhysicsScene scene;
    scene.SetFlatGround();
    SceneBody& crate = scene.Add({0.6f, 0.2f, 0.6f}, 80.0f, {3.0f, 0.2f, 2.0f});
    crate.body.linearVelocity.x = 7.0f;
    scene.Run(4.0f);
    // Contacts come and go while it settles, so it slides a little farther.
    const float way = 7.0f * 7.0f / (2.0f * 0.6f * kGravity);
    EXPECT_NEAR(crate.body.Position().x - 3.0f, way, 0.07f * way);
    EXPECT_FALSE(crate.body.Has(BodyFlags::Simulated));
}

TEST(Motion, BouncesToTheSquareOfTheRestitution)
{
    PhysicsScene scene;
    scene.SetFlatGround();
    for (PhysicsSurface& surface : scene.surfaces)
        surface.stiffness = 1.0f;
    // Contacts are slightly soft, which does not affect a light body.
    SceneBody& crate = scene.Add(kCrate, 1.0f, {3.0f, 2.5f, 2.0f});
    crate.body.restitution = 0.8f;
    scene.Run(0.7f);
    float top = 0.0f;
    for (int i = 0; i < 60; ++i)
    {
        scene.world.Step();
        top = std::max(top, crate.body.Position().y - 0.5f);
    }
    EXPECT_NEAR(top, 0.8f * 0.8f * 2.0f, 0.06f);
}

TEST(Motion, PendulumKeepsItsPeriod)
{
    PhysicsScene scene;
    SceneBody& bob = scene.Add({0.1f, 0.2f, 0.1f}, 5.0f, {0.0f, -2.0f, 0.0f});
    HingeJoint& hinge = scene.Join<HingeJoint>(bob.body, nullptr);
    hinge.SetAnchor({0.0f, 0.0f, 0.0f});
    hinge.SetAxis({0.0f, 0.0f, 1.0f});
    hinge.SetReferenceRotation();
    bob.body.flags &= ~BodyFlags::MaySleep;
    bob.body.linearVelocity.x = 0.5f;
    bob.body.angularVelocity.z = 0.25f;

    int turns = 0, firstTurn = 0, lastTurn = 0;
    for (int step = 1; turns < 9; ++step)
    {
        const float before = bob.body.Position().x;
        scene.world.Step();
        if ((before < 0.0f) != (bob.body.Position().x < 0.0f) && step > 10)
            (turns++ == 0 ? firstTurn : lastTurn) = step;
        ASSERT_LT(step, 3000);
    }
    const float inertia = bob.shape.unitInertia.z + 4.0f; // for 1 kg, around the hinge
    const float period = 2.0f * kPi * std::sqrt(inertia / (kGravity * 2.0f));
    EXPECT_NEAR((lastTurn - firstTurn) * 0.01f / 4.0f, period, 0.005f * period);
    EXPECT_NEAR(Length(bob.body.Position()), 2.0f, 0.001f);
}

TEST(Motion, HingeStopsAtItsLimit)
{
    PhysicsScene scene;
    SceneBody& door = scene.Add({0.5f, 0.05f, 0.5f}, 20.0f, {0.5f, 0.0f, 0.0f});
    HingeJoint& hinge = scene.Join<HingeJoint>(door.body, nullptr);
    hinge.SetAnchor({0.0f, 0.0f, 0.0f});
    hinge.SetAxis({0.0f, 0.0f, 1.0f});
    hinge.SetReferenceRotation();
    hinge.limit.loStop = -0.5f;
    hinge.limit.hiStop = 0.5f;
    scene.Run(3.0f);
    EXPECT_NEAR(hinge.angle, -0.5f, 0.01f);
    EXPECT_NEAR(std::atan2(door.body.Position().y, door.body.Position().x), -0.5f, 0.01f);
    EXPECT_NEAR(Length(door.body.Position()), 0.5f, 0.001f);
}

TEST(Motion, OverloadedJointTears)
{
    for (const float mass : {90.0f, 115.0f})
    {
        PhysicsScene scene;
        SceneBody& weight = scene.Add({0.2f, 0.2f, 0.2f}, mass, {0.0f, -1.0f, 0.0f});
        HingeJoint& hinge = scene.Join<HingeJoint>(weight.body, nullptr);
        hinge.SetAnchor({0.0f, 0.0f, 0.0f});
        hinge.SetAxis({0.0f, 0.0f, 1.0f});
        hinge.SetReferenceRotation();
        BreakRecord record{BreakRecord::TestForce | BreakRecord::TrackCollisionWhenBroken |
                               BreakRecord::DetachWhenBroken,
                           1000.0f, 0.0f};
        hinge.breakRecord = &record;
        weight.body.flags &= ~BodyFlags::TrackCollision;
        scene.Run(1.0f);
        const bool tears = mass * kGravity > record.maxForce;
        EXPECT_EQ((record.flags & BreakRecord::Broken) != 0, tears) << mass;
        EXPECT_EQ(weight.body.Has(BodyFlags::TrackCollision), tears) << mass;
        EXPECT_EQ(weight.body.jointNodes.empty(), tears) << mass;
        EXPECT_EQ(weight.body.Position().y < -2.0f, tears) << mass;
    }
}

TEST(Motion, CratesStackAndStay)
{
    PhysicsScene scene;
    scene.SetFlatGround();
    for (int i = 0; i < 4; ++i)
        scene.Add(kCrate, 50.0f, {3.0f, 0.5f + 1.001f * i, 2.0f});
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
