/*
 * Builds ragdoll drivers from the data files and puts them through two lives: seated, where
 * SetModelMatrix poses them for a steering angle, and thrown, where their segments are bodies in a
 * stepped physics world. The fixture owns the world and a flat track. A thrown driver goes through
 * MakeDriver, Throw and then Run, after which the tests read joints with WorstJoint or positions
 * with PosesOf. The checks cover joint gaps, limits, rest, waking, repeatability and contact with
 * the ground. Two further tests save film strips to look at.
 */
#include "core/mersenne_twister.h"
#include "core/use_counted.h"
#include "film_strip.h"
#include "physics/hinge_joint.h"
#include "physics/limited_ball_joint.h"
#include "physics/physics_world.h"
#include "render/texture_manager.h"
#include "shapes/figure.h"
#include "support/counting_device.h"
#include "support/ground.h"
#include "support/mounted_archive.h"
#include "support/yard_surface.h"
#include "vehicle/ragdoll.h"
#include "world/track.h"

#include <gtest/gtest.h>

namespace
{
// A flat stage for the drivers of the data set.
class Drivers : public testing::Test
{
protected:
    Drivers()
    {
        track_.collisionMesh.Read(WriteCollisionMesh(GroundOfSquares(1, 200.0f)), "ground");
        track_.physicsSurfaces.fill(kYardSurface);
        track_.SetPhysicsWorld(world_);
    }

    // The prefix in kind applies to the model and its texture but not to the build file or the
    // hands animation, so a variant shares these with the plain driver. Name "male", skin 7 and
    // kind "ctd_" load ctd_male.kgm and ctd_male_7.tga, but male.ini and male_hands_1.ksa.
    static std::unique_ptr<Ragdoll> MakeDriver(const std::string& name, int skin = 1,
                                               const std::string& kind = "")
    {
        auto driver = std::make_unique<Ragdoll>();
        driver->Build("data/drivers/" + name + ".ini");
        driver->LoadModel("data/drivers/ragdoll/" + kind + name + ".kgm", "data/drivers/ragdoll/",
                          kind + name + "_" + std::to_string(skin) + ".tga");
        driver->animation = AnimationCache::Acquire("data/drivers/interior/" + name + "_hands_1.ksa");
        return driver;
    }

    // Turns a driver into moving bodies, with the centre of the pose at from. Seeding comes first,
    // so that whatever is drawn from SharedRandom for the pose and for the speeds below repeats
    // with the same seed.
    void Throw(Ragdoll& driver, uint32_t seed, const Vector3& from, const Vector3& velocity)
    {
        SharedRandom().Seed(seed);
        Matrix4 place;
        // 0.9424779 rad is 54 degrees. The translation is set after the rotation has filled the
        // matrix.
        MatrixRotationX(place, 0.9424779f);
        place.SetTranslation(from);
        driver.SetRandomPose(place);
        driver.SetPhysicsEnabled(true);
        // Up to 1 m/s of scatter in x and y lets the limbs start apart from each other; z is the
        // same for the whole driver. The braces fix the order of the two draws, x before y, which
        // a plain function call would leave open.
        for (int i = 0; i < RAGDOLL_SEGMENTS; ++i)
            driver.Body(static_cast<RagdollSegment>(i)).linearVelocity =
                velocity + Vector3{SharedRandom().SignedFloat(), SharedRandom().SignedFloat(), 0.0f};
    }

    // A hundred steps make a second, so Run(0.06f) is six steps. Rounding matters: cutting off a
    // product that lands just below a whole number would lose a step. The moved callbacks run
    // once, after the last step, and not between steps.
    void Run(float seconds)
    {
        for (int i = 0; i < static_cast<int>(std::lround(seconds * 100.0f)); ++i)
            world_.Step();
        world_.RunMovedCallbacks();
    }

    // Members are destroyed in reverse order, so the archive is mounted before anything else here
    // is made and outlasts the textures and the track.
    const MountedArchive archive_;
    const Uses<AcquireTextureManager, ReleaseTextureManager> textures_;
    Track track_;
    PhysicsWorld world_;
};

// Something to lie on, or to be hit by.
struct Block
{
    Block(const Vector3& half, float mass, const Vector3& place)
    {
        shape.box.half = half;
        // The moment of a box about its z axis, for a mass of one, used for the three axes alike.
        // That is exact for a cube: half sides of 0.2 give 0.08 / 3 = 0.027.
        const float moment = (half.x * half.x + half.y * half.y) / 3.0f;
        shape.SetInertia({moment, moment, moment});
        // The body points into this same object, so a Block must stay where it was built, and has
        // to leave the world before it goes out of scope.
        body.shape = &shape;
        body.SetMass(mass);
        body.category = body.collideMask = 16;
        body.pose.SetTranslation(place);
    }

    BodyShape shape;
    RigidBody body;
};

// Zero in both fields means that the anchors coincide and no limit is exceeded.
struct JointState
{
    float gap = 0.0f;       // m between the joint's two anchors
    float overshoot = 0.0f; // rad beyond a limit
};

// The worst values over all joints.
JointState WorstJoint(Ragdoll& driver)
{
    JointState worst;
    const auto look =
        [&](const Joint& joint, const JointAnchor& anchor, std::span<const JointLimitMotor> limits)
    {
        // The two anchors are one point seen from two bodies. Taken to world space they should
        // meet, and their distance is how far the solver has let the joint open.
        const Vector3 apart = TransformPoint(anchor.anchor1, joint.body1->pose) -
                              TransformPoint(anchor.anchor2, joint.body2->pose);
        worst.gap = std::max(worst.gap, Length(apart));
        // The error of a limit counts only while its state is not zero; a joint inside its range
        // adds nothing.
        for (const JointLimitMotor& limit : limits)
            if (limit.limitState != 0)
                worst.overshoot = std::max(worst.overshoot, std::fabs(limit.limitError));
    };
    // Goes through the joints by way of the bodies. A joint reached from both of its bodies is
    // looked at twice, which does not change a maximum.
    for (int i = 0; i < RAGDOLL_SEGMENTS; ++i)
        for (const JointNode* node : driver.Body(static_cast<RagdollSegment>(i)).jointNodes)
        {
            node->joint->GetInfo1(); // measures the angles
            // A hinge has a single limit, passed as a span of one, so that it can share the code
            // for the ball joint's several. Joints of another type are skipped.
            if (const auto* hinge = dynamic_cast<HingeJoint*>(node->joint))
                look(*hinge, hinge->anchor, {&hinge->limit, 1});
            else if (const auto* ball = dynamic_cast<LimitedBallJoint*>(node->joint))
                look(*ball, ball->anchor, ball->limits);
        }
    return worst;
}

// Copies in the order of the segments, so that index i means the same limb in two snapshots, and a
// snapshot stays as it was while the world moves on.
std::vector<Matrix4> PosesOf(Ragdoll& driver)
{
    std::vector<Matrix4> poses;
    for (int i = 0; i < RAGDOLL_SEGMENTS; ++i)
        poses.push_back(driver.Body(static_cast<RagdollSegment>(i)).pose);
    return poses;
}

// Compares bytes, without tolerance, so the last bit of a float counts. The length comes from a
// alone: both lists must be equally long, as two results of PosesOf are.
bool AreEqual(const std::vector<Matrix4>& a, const std::vector<Matrix4>& b)
{
    return std::memcmp(a.data(), b.data(), a.size() * sizeof(Matrix4)) == 0;
}
} // namespace

TEST_F(Drivers, HoldTheWheelHoweverItIsTurned)
{
    constexpr float kForearm = 0.30f; // from elbow to grip
    const SteeringWheel wheel;
    const CountingDevice device;
    for (const auto& [name, height] : {std::pair("male", 1.8f), std::pair("female", 1.7f)})
    {
        const Figure figure(height);
        const BonePlaces rest = figure.Place(RestPose());
        const auto driver = MakeDriver(name);
        Matrix4 seat;
        // Away from the origin, so that a pose which ignored the seat's matrix would miss the
        // wheel.
        seat.SetTranslation({5, 1, 7});
        // No bone ends at the grip, so it is found from the elbow: in the rest pose, go down the
        // forearm by 0.30 m times the figure's scale, then let the bone's matrix carry that point
        // into the current pose. Subtracting the seat's translation is enough to get back to seat
        // space because the seat is not rotated.
        const auto gripOf = [&](int bone)
        {
            const Vector3 inRest =
                figure.JointOf(bone, rest) - rest[bone].Row(1) * (kForearm * figure.Scale());
            return TransformPoint(inRest, driver->Node().bones.matrices[bone]) - seat.Translation();
        };
        for (const float steering : {-1.0f, -0.4f, 0.0f, 0.7f, 1.0f})
        {
            driver->SetModelMatrix(seat, steering);
            const Vector3 left = gripOf(LOWER_ARM_L), right = gripOf(LOWER_ARM_R);
            // A hand on the rim is one radius from the middle, within a centimetre, whatever the
            // angle.
            EXPECT_NEAR(Length(left - wheel.middle), wheel.radius, 0.01f) << name << steering;
            EXPECT_NEAR(Length(right - wheel.middle), wheel.radius, 0.01f) << name << steering;
            // Turned a quarter to the right, the right hand is lower.
            const float turn = std::atan2(left.y - right.y, right.x - left.x);
            // Level hands give 0. Full steering is expected at 1.5 rad, or 86 degrees, and -0.4 at
            // -0.6 rad.
            EXPECT_NEAR(turn, steering * 1.5f, 0.1f) << name;
        }
    }
}

TEST_F(Drivers, FallWithoutComingApartAndLieStill)
{
    const CountingDevice device;
    for (uint32_t seed = 0; seed < 24; ++seed)
    {
        const auto driver = MakeDriver(seed % 2 ? "female" : "male");
        Throw(*driver, seed, {0, 5, 0}, {1, 0, 6});
        // Checked before the first step: a random pose that already broke a limit would make the
        // solver kick the limb back.
        EXPECT_EQ(WorstJoint(*driver).overshoot, 0.0f) << "the pose of seed " << seed;
        JointState worst;
        // Ten seconds, measured after every step, because a joint opens widest for a moment on
        // impact. The stricter bounds further down apply once the driver has settled.
        for (int step = 0; step < 1000; ++step)
        {
            Run(0.01f);
            worst.gap = std::max(worst.gap, WorstJoint(*driver).gap);
        }
        // They land at 10 m/s: a tenth of a metre each step.
        EXPECT_LT(worst.gap, 0.3f) << seed;
        EXPECT_LT(WorstJoint(*driver).gap, 0.03f) << seed;
        EXPECT_LT(WorstJoint(*driver).overshoot, 0.1f) << seed;
        const std::vector<Matrix4> lying = PosesOf(*driver);
        Run(1.0f);
        for (int i = 0; i < RAGDOLL_SEGMENTS; ++i)
            EXPECT_LT(Length(lying[i].Translation() - PosesOf(*driver)[i].Translation()), 0.001f) << seed;
    }
}

// A driver at rest has no limb in the air: with gravity back on, none of them sinks.
TEST_F(Drivers, RestWithoutALimbInTheAir)
{
    const CountingDevice device;
    // Counted over the forty throws instead of checked one by one, because one hanging limb is
    // tolerated while creeping is not.
    int hanging = 0, creeping = 0;
    constexpr uint32_t kThrows = 40;
    for (uint32_t seed = 0; seed < kThrows; ++seed)
    {
        const auto driver = MakeDriver(seed % 2 ? "female" : "male");
        // Forward speeds run from 4 to 15 m/s, and the seeds start at 100 to get other throws than
        // the test above.
        Throw(*driver, seed + 100, {0, 3, 0}, {1, 3, 4.0f + seed % 12});
        Run(12.0f);
        const std::vector<Matrix4> lying = PosesOf(*driver);
        Run(0.5f);
        const std::vector<Matrix4> later = PosesOf(*driver);
        float way = 0.0f, sunk = 0.0f;
        for (int i = 0; i < RAGDOLL_SEGMENTS; ++i)
            way = std::max(way, Length(later[i].Translation() - lying[i].Translation()));
        // Switching physics off and on sets a driver that had come to rest going again. In 0.8 s a
        // free fall covers about 3 m, so a limb without support would sink well past the 6 cm
        // allowed.
        driver->SetPhysicsEnabled(false);
        driver->SetPhysicsEnabled(true);
        Run(0.8f);
        for (int i = 0; i < RAGDOLL_SEGMENTS; ++i)
            sunk = std::max(sunk, later[i].Translation().y - PosesOf(*driver)[i].Translation().y);
        hanging += sunk > 0.06f;
        creeping += way > 0.01f;
    }
    EXPECT_LE(hanging, 1);
    EXPECT_EQ(creeping, 0);
}

// The falls share one world, so this also demands that a driver leaves nothing behind that alters
// the next one's fall. Seed 8 has to differ, or the equality would prove little.
TEST_F(Drivers, FallTheSameWayFromTheSameSeed)
{
    const CountingDevice device;
    const auto fall = [&](uint32_t seed)
    {
        const auto driver = MakeDriver("male");
        Throw(*driver, seed, {0, 3, 0}, {0, 3, 15});
        Run(3.0f);
        return PosesOf(*driver);
    };
    const std::vector<Matrix4> first = fall(7);
    EXPECT_TRUE(AreEqual(first, fall(7)));
    EXPECT_FALSE(AreEqual(first, fall(8)));
}

TEST_F(Drivers, RestAsAWholeAndGetUpWhenHit)
{
    const CountingDevice device;
    const auto driver = MakeDriver("male");
    driver->SetSleepWhenResting();
    Throw(*driver, 3, {0, 1, 0}, {});
    // Up to 20 s, but it ends as soon as nothing is simulated any more. The count after the hit
    // means something only if the whole driver was asleep before.
    for (int frame = 0; frame < 1000 && !world_.SimulatedBodies().empty(); ++frame)
        Run(0.02f);
    ASSERT_TRUE(world_.SimulatedBodies().empty());

    // The stone's underside starts 0.3 m above the centre of the chest; at 8 m/s it covers 0.8 m
    // in the 0.1 s that follow.
    Block stone({0.2f, 0.2f, 0.2f}, 50.0f,
                driver->Body(SEGMENT_UPPER_TORSO).Position() + Vector3{0, 0.5f, 0});
    stone.body.linearVelocity = {0, -8, 0};
    world_.AddBody(stone.body);
    world_.EnableBody(stone.body);
    Run(0.1f);
    // The stone plus every segment: a hit on the chest must wake the limbs it did not touch as
    // well.
    EXPECT_EQ(world_.SimulatedBodies().size(), RAGDOLL_SEGMENTS + 1u);
    world_.RemoveBody(stone.body);
}

TEST_F(Drivers, FallWhenTheirSupportIsRemoved)
{
    const CountingDevice device;
    for (const bool vanishes : {false, true})
    {
        // Its top is 1 m above the ground, so a driver lying on it has his chest at about 1.1 m.
        // Once the truck has driven off or vanished, he must be below 0.3 m.
        Block truck({2, 0.5f, 3}, 5000.0f, {0, 0.5f, 0});
        world_.AddBody(truck.body);
        const auto driver = MakeDriver("male");
        driver->SetSleepWhenResting();
        Throw(*driver, 2, {0, 2, 0}, {});
        for (int second = 0; second < 6; ++second) // they could fall asleep after each
            Run(1.0f);
        EXPECT_NEAR(driver->Body(SEGMENT_UPPER_TORSO).Position().y, 1.1f, 0.15f);

        truck.body.linearVelocity = {0, 0, 15};
        world_.EnableBody(truck.body);
        if (vanishes)
            world_.RemoveBody(truck.body);
        Run(3.0f);
        EXPECT_LT(driver->Body(SEGMENT_UPPER_TORSO).Position().y, 0.3f) << vanishes;
        world_.RemoveBody(truck.body);
    }
}

// To look at: pictures/driver-*.png.
TEST_F(Drivers, AreSeenInTheirSeats)
{
    FilmStrip film(8, 300, 400);
    for (int i = 0; i < 8; ++i)
    {
        // The last two images show the "ctd_" models. Skins go from 1 to 8, male and female take
        // turns, and the steering cycles through -1, 0 and 1.
        const bool isDummy = i > 5;
        const auto driver = MakeDriver(i % 2 ? "female" : "male", i + 1, isDummy ? "ctd_" : "");
        Matrix4 seat;
        seat.SetTranslation({0, 0.6f, 0});
        driver->SetModelMatrix(seat, static_cast<float>(i % 3) - 1.0f);
        film.Take(driver->Node(), i < 3 ? Vector3{1.0f, 1.2f, 1.5f} : Vector3{-0.5f, 1.6f, -1.0f},
                  {0, 0.75f, 0.2f});
        EXPECT_GT(film.ColoursOfLast(), 100u);
    }
    film.Save("driver-seated");
}

TEST_F(Drivers, AreSeenFlyingAndLanding)
{
    // Seconds between the images; the first one is taken in the seat.
    const float pauses[] = {0.05f, 0.4f, 0.4f, 0.35f, 0.06f, 0.06f, 0.08f, 0.1f, 0.3f, 0.5f, 2.0f};
    // One image more than there are pauses, for the one in the seat.
    FilmStrip film(static_cast<int>(std::size(pauses)) + 1, 240, 300);
    const auto driver = MakeDriver("male");
    const auto take = [&](const Vector3& chest)
    {
        film.Take(driver->Node(), chest + Vector3{2.0f, 0.9f, -0.4f}, chest);
        EXPECT_GT(film.ColoursOfLast(), 100u);
    };
    Matrix4 seat;
    seat.SetTranslation({0, 0.6f, 0});
    driver->SetModelMatrix(seat, 0.3f);
    take({0, 0.9f, 0});

    Throw(*driver, 9, {0, 0.8f, 0.2f}, {0, 5, 11});
    // Thrown up at 5 m/s from 0.8 m, he comes down after about 1.2 s, the sum of the first four
    // pauses. The short ones that follow catch the landing.
    for (const float pause : pauses)
    {
        Run(pause);
        take(driver->Body(SEGMENT_UPPER_TORSO).Position());
    }
    film.Save("driver-thrown");
}

// Fast enough, a limb is above the ground in one step and below it in the next.
TEST_F(Drivers, DoNotFallThroughTheGround)
{
    const CountingDevice device;
    for (const float speed : {15.0f, 25.0f, 35.0f, 45.0f, 60.0f})
        for (uint32_t seed = 1; seed <= 20; ++seed)
        {
            const auto driver = MakeDriver("male");
            // The twenty heights, from 3.1 to 5 m, change where a limb is when a step ends near
            // the ground. At 60 m/s a step covers 0.6 m.
            Throw(*driver, seed, {0, 3.0f + 0.1f * static_cast<float>(seed), 0}, {10, -speed, 10});
            Run(1.0f);
            for (const Matrix4& pose : PosesOf(*driver))
                EXPECT_GT(pose.Translation().y, -0.3f) << speed << " m/s, seed " << seed;
        }
}
