/*
 * Advances camera rigs step by step through a small scene and checks where the camera stands and
 * what it sees. The first part puts a car under a chase camera through bends, walls, hits and
 * water; the rest gives a rig a tracker that follows a thrown driver or shows a goal. The context
 * points at the bodies, so a test moves a body, advances the rig and then reads the node.
 */
#include "app/race_status.h"
#include "camera/camera_place.h"
#include "camera/goal_camera.h"
#include "camera/ragdoll_tracker.h"
#include "camera/stunt_camera_tracker.h"
#include "race/levels.h"

#include <gtest/gtest.h>

#include <cmath>

namespace
{
class ChasedCar : public ::testing::Test, protected CameraPlace
{
protected:
    ChasedCar() { rig_.Init(context); }

    // Drives on, and checks at each step that the view is sound.
    void Drive(int steps, float speed, float turnRate = 0.0f)
    {
        for (int i = 0; i < steps; ++i)
        {
            yaw_ += turnRate * kCameraStep;
            const Vector3 ahead{std::sin(yaw_), 0, std::cos(yaw_)};
            Place(car, car.Position() + ahead * (speed * kCameraStep), yaw_);
            Advance(rig_, 1);
            // ASSERT leaves only this helper, not the test that called it, so a failure is
            // recorded here and the test runs on.
            ASSERT_GT(Eye().y, 0.3f) << "in the ground";
        }
    }

    CameraRig rig_ = MakeRig(ChaseCamera());
    float yaw_ = 0.0f;
};
} // namespace

TEST_F(ChasedCar, IsSeenFromBehind)
{
    Drive(300, 30);
    ExpectNear(Eye() - car.Position(), {0, 1.4f, -5.8f}, 0.05f);
    EXPECT_GT(Seen(car.Position()).z, 5);
    EXPECT_NEAR(node.fieldOfView, 80 * kHalfTurn / 180, 1e-4f);
}

TEST_F(ChasedCar, ShowsItsFlankWhileItTurnsAndNeverSpinsTheView)
{
    Drive(100, 20);
    // Two full circles: the angle wraps when the heading passes south.
    Matrix4 before = node.local;
    // 1260 steps of 0.01 s at 1 radian a second make 12.6 radians, just over the 12.57 of two
    // circles.
    for (int i = 0; i < 1260; ++i)
    {
        Drive(1, 15, 1.0f);
        // A cosine of 0.999 is about 2.6 degrees. The car turns 0.57 degrees a step, so the view
        // has room to follow, but a flip at the wrap would fail.
        ASSERT_GT(Dot(before.Row(2), node.local.Row(2)), 0.999f) << i;
        before = node.local;
    }
    const float lag = std::acos(Dot(node.local.Row(2), car.pose.Row(2)));
    EXPECT_NEAR(lag, 0.26f, 0.08f) << "radians behind at 1 a second";
}

TEST_F(ChasedCar, GivesWayToAWallAndLooksAheadOverTheRoof)
{
    // The wall stands 3 m behind the car, nearer than the 5.8 m at which the camera settles on a
    // free road, so it has to come in and gain height instead.
    AddQuad({50, 0, -3}, {50, 20, -3}, {-50, 20, -3}, {-50, 0, -3});
    Advance(rig_, 1);
    EXPECT_GT(Eye().z, -3) << "at once";
    for (int i = 0; i < 500; ++i)
    {
        Advance(rig_, 1);
        ASSERT_GT(Eye().z, -3);
    }
    EXPECT_GT(Eye().y, 2);
    EXPECT_LT(Eye().y, 4);
    // The vertical field of view is a little less than 90 degrees.
    for (const float ahead : {3.0f, 8.0f, 40.0f})
    {
        const Vector3 seen = Seen({0, 0, ahead});
        // This can hold only for points in front of the camera. 0.8 is the tangent of about 39
        // degrees, a little inside half the field of view.
        EXPECT_LT(std::abs(seen.y), 0.8f * seen.z) << ahead;
    }
}

TEST_F(ChasedCar, IsNotEnteredWhenACrashThrowsItAtAWall)
{
    AddQuad({50, 0, -10}, {50, 20, -10}, {-50, 20, -10}, {-50, 0, -10});
    for (const float noseDown : {0.0f, 0.5f}) // radians, in a banked corner
    {
        Matrix4 pose;
        MatrixRotationX(pose, noseDown);
        pose.SetTranslation({0, 0.42f, 0});
        car.SetPose(pose);
        rig_.Init(context);
        // The car flies backwards at 15 m/s, 0.15 m a step, until its origin is 2.2 m from the
        // wall.
        while (car.Position().z > -7.8f)
        {
            pose.SetTranslation(car.Position() - Vector3{0, 0, 15 * kCameraStep});
            car.SetPose(pose);
            Advance(rig_, 1);
            // The eye is taken into the car's own axes, so the limits for roof and tail also hold
            // when the car is tilted.
            const Vector3 eye = TransformDirectionInverse(Eye() - car.Position(), car.pose);
            ASSERT_TRUE(eye.y > 0.85f || eye.z < -2.0f) << eye.y << " m up, " << -eye.z << " m behind";
        }
    }
}

// However flat the viewport: two players have one above the other.
TEST_F(ChasedCar, StaysInTheFrameWithItsRearAtAWall)
{
    AddQuad({50, 0, -2.2f}, {50, 20, -2.2f}, {-50, 20, -2.2f}, {-50, 0, -2.2f});
    const struct
    {
        const char* what;
        float height, back, aim, fov, aspect;
        float noseDown = 0; // radians, when its rear has climbed the wall
    } cases[] = {
        {"close", 1.4f, 5.8f, 0.6f, 80, 16 / 9.0f},
        {"far", 1.9f, 7.6f, 0.8f, 74, 16 / 9.0f},
        {"close, two players", 1.4f, 7.0f, 0.35f, 96, 32 / 9.0f},
        {"far, two players", 1.9f, 7.6f, 0.8f, 89, 32 / 9.0f},
        {"far, two players, tilted", 1.9f, 7.6f, 0.8f, 89, 32 / 9.0f, 0.7f},
    };
    for (const auto& c : cases)
    {
        CameraDefinition camera = ChaseCamera();
        camera.frames = {{.position = {0, c.height, -c.back}, .target = {0, c.aim, 1.5f}, .fov = c.fov}};
        CameraRig rig = MakeRig(camera);
        node.aspect = c.aspect;
        Matrix4 pose;
        MatrixRotationX(pose, c.noseDown);
        // Tilting by 0.7 radians lowers a point 1.5 m ahead of the origin by 1.5 * sin(0.7) = 0.97
        // m, so the car is raised by as much.
        pose.SetTranslation({0, 0.42f + 1.5f * std::sin(c.noseDown), 0});
        car.SetPose(pose);
        rig.Init(context);
        Advance(rig, 500);
        // The tangent of half the vertical field. At 80 degrees across and 16:9 it is 0.84 / 1.78
        // = 0.47, and at 32:9 the same width leaves half of that.
        const float edge = std::tan(node.fieldOfView / 2) / c.aspect;
        const Vector3 bonnet = Seen(TransformPoint({0, 0.2f, 1.5f}, car.pose)),
                      horizon = Seen({0, Eye().y, 1000});
        EXPECT_GT(bonnet.y, -edge * bonnet.z) << c.what;
        EXPECT_TRUE(c.noseDown > 0 || horizon.y < edge * horizon.z) << c.what;
    }
}

TEST_F(ChasedCar, LookingBackPutsTheCameraInFront)
{
    Drive(200, 20);
    const int cuts = node.cuts;
    // The camera must jump, not swing: after one step the cut count is up by one and the offset is
    // already mirrored to the front.
    context.looksBack = context.lookBackChanged = true;
    Drive(1, 20);
    EXPECT_EQ(node.cuts, cuts + 1);
    ExpectNear(Eye() - car.Position(), {0, 1.4f, 5.8f}, 0.1f);
    EXPECT_LT(node.local.Row(2).z, -0.9f);
}

TEST_F(ChasedCar, AHitShakesTheView)
{
    struct Case
    {
        float strength, lift;
    };
    settings.damageShake = {.minInput = 3, .maxInput = 15, .inputScale = 0.015f};
    Drive(9, 0);
    rig_.Kick(100, context); // too soon after a cut
    Drive(1, 0);
    // Measured after the early kick: had that one counted, this height would be too great and the
    // later comparisons would fail.
    const float still = Eye().y;
    // The lift is the strength above 3 times 0.015, with the strength held at 15: 9 gives 6 *
    // 0.015 = 0.09, and 50 gives 12 * 0.015 = 0.18.
    for (const Case& c : {Case{3, 0}, {9, 0.09f}, {50, 0.18f}})
    {
        rig_.Kick(c.strength, context);
        Drive(1, 0);
        EXPECT_NEAR(Eye().y - still, c.lift, 0.001f) << c.strength;
        Drive(400, 0);
        EXPECT_NEAR(Eye().y, still, 0.001f) << "it is over";
    }
}

TEST_F(ChasedCar, TheCameraStaysOverWater)
{
    track.hasWater = true;
    // A chase camera 1.4 m above this car would be at about -0.1 m; over water it is held at 1 m.
    Place(car, {0, -1.5f, 0});
    Advance(rig_, 1);
    EXPECT_FLOAT_EQ(Eye().y, 1.0f);
}

namespace
{
CameraRig FlightCamera(std::unique_ptr<CameraTracker> tracker)
{
    CameraDefinition camera;
    camera.target = BodyOffsetTarget;
    camera.frames = {{.position = {0, 1.5f, -4.5f}, .fov = 75}};
    CameraRig rig = MakeRig(camera);
    rig.SetTracker(std::move(tracker));
    return rig;
}
} // namespace

TEST(RagdollTracker, SwingsAndFollowsInTurn)
{
    CameraPlace place;
    place.context.followed = place.context.target = &place.driver;
    const CameraRig shared = FlightCamera(std::make_unique<RagdollTracker>());
    std::vector<bool> swings;
    // Each flight starts from fresh copies of one rig, yet the swings must alternate, so the turn
    // has to be kept where the copies share it. The unseen copy is inactive and may not use up a
    // turn; otherwise two would pass per flight and all flights would look alike.
    for (int flight = 0; flight < 4; ++flight)
    {
        // The view that shows the driver, and the trackside camera that nobody sees.
        CameraRig seen = shared, unseen = shared;
        CameraContext other = place.context;
        other.active = false;
        CameraPlace::Place(place.driver, {0, 1, 0});
        seen.Init(place.context);
        unseen.Init(other);
        for (int i = 0; i < 300; ++i)
        {
            // The driver flies at 10 m/s for 1.5 s and then rests, which leaves the camera another
            // 1.5 s to settle before the final check.
            if (i < 150)
                CameraPlace::Place(place.driver, place.driver.Position() + Vector3{0, 0, 0.1f});
            place.Advance(seen, 1);
            ASSERT_GT(place.Eye().y, 1.2f);
            if (i == 60) // during a swing it still looks at the car
                swings.push_back(std::abs(place.Seen(place.car.Position()).x) < 0.01f &&
                                 place.Seen(place.car.Position()).z > 0);
        }
        // In the end both show the driver.
        const Vector3 seenDriver = place.Seen(place.driver.Position());
        EXPECT_NEAR(seenDriver.x, 0, 0.05f);
        // 1.5 m up and 4.5 m back is a straight distance of 4.74 m.
        EXPECT_NEAR(seenDriver.z, 4.7f, 0.4f);
    }
    EXPECT_EQ(swings.size(), 4);
    for (size_t i = 1; i < swings.size(); ++i)
        EXPECT_NE(swings[i], swings[i - 1]) << i;
}

TEST(StuntCameraTracker, RisesOverTheDriver)
{
    CameraPlace place;
    place.context.target = &place.driver;
    CameraRig rig = FlightCamera(std::make_unique<StuntCameraTracker>());
    place.node.fieldOfView = 1.1f;
    struct Case
    {
        float height, tilt;
    };
    // The tilt is a fraction of a half turn. It grows from 0 at 2 m to 0.3 at 30 m and then stays;
    // 16 m is half way and gives 0.15. The distance to the driver is 7 m throughout.
    for (const Case& c : {Case{2, 0}, {16, 0.15f}, {30, 0.3f}, {80, 0.3f}})
    {
        CameraPlace::Place(place.driver, {0, c.height, 0});
        place.Advance(rig, 1);
        const float angle = c.tilt * kHalfTurn;
        ExpectNear(place.Eye() - place.driver.Position(), {0, 7 * std::sin(angle), -7 * std::cos(angle)},
                   0.01f);
        // The definition asks for 75 degrees, but this tracker leaves the field of view as it
        // found it.
        EXPECT_FLOAT_EQ(place.node.fieldOfView, 1.1f);
    }
    CameraPlace::Place(place.driver, {0, 1, 0});
    place.Advance(rig, 1);
    EXPECT_NEAR(place.Eye().y, 2, 0.01f) << "above the ground";
}

TEST(StuntCameraTracker, LooksDownAtADriverInAPit)
{
    CameraPlace place;
    place.context.target = &place.driver;
    // A camera 7 m behind the driver at his own height would stand under this slab, at z = -5.5,
    // so it has to climb above 7 m to look over the edge.
    place.AddQuad({-200, 7, -200}, {-200, 7, 0}, {200, 7, 0}, {200, 7, -200}); // the edge is at z = 0
    CameraRig rig = FlightCamera(std::make_unique<StuntCameraTracker>());
    CameraPlace::Place(place.driver, {0, 0.2f, 1.5f});
    place.Advance(rig, 200);
    const Vector3 view = place.driver.Position() + Vector3{0, 0.3f, 0} - place.Eye();
    EXPECT_GT(place.Eye().y, 7);
    EXPECT_FALSE(DistanceToWall(&place.track, place.Eye(), view, Length(view))) << "hidden by the edge";
}

TEST(GoalCamera, ShowsTheGoalOfEachStunt)
{
    CameraPlace place;
    place.context.target = &place.driver;
    CameraPlace::Place(place.driver, {1, 2, 3});
    auto goal = std::make_unique<GoalCamera>();
    // The reference is taken before the pointer moves into the rig. The object itself stays where
    // it is, so the loop below can still set its location.
    GoalCamera& tracker = *goal;
    CameraRig rig = FlightCamera(std::move(goal));
    RaceStatus status;
    const RaceStatusOwner owner(status);
    const GoalLocationSettings& places = place.settings.goalLocations;
    const GoalTargetSettings& targets = place.settings.goalTargets;
    struct Case
    {
        int stunt, soccerLocation;
        Vector3 eye, goal;
    };
    for (const Case& c : {Case{STUNT_DARTS, -1, places.darts, targets.darts},
                          {STUNT_BOWLING, -1, places.bowling, targets.bowling},
                          {STUNT_SOCCER, 2, places.soccer2, targets.soccer},
                          {STUNT_SOCCER, -1, place.driver.Position(), targets.soccer}})
    {
        status.stuntType = c.stunt;
        tracker.soccerLocation = c.soccerLocation;
        place.Advance(rig, 1);
        EXPECT_EQ(place.Eye(), c.eye) << c.stunt;
        const Vector3 seen = place.Seen(c.goal);
        // Only the sideways direction is checked; the goal may be higher or lower in the picture.
        EXPECT_NEAR(seen.x / seen.z, 0, 1e-4f) << c.stunt;
    }
}

TEST(GoalCamera, FollowsTheDriverThroughTheHoop)
{
    CameraPlace place;
    place.context.target = &place.driver;
    CameraPlace::Place(place.driver, {0, 80, 20});
    auto goal = std::make_unique<GoalCamera>();
    goal->SetRagdoll(place.driver);
    goal->basePosition = {0, 0, 0};
    CameraRig rig = FlightCamera(std::move(goal));
    RaceStatus status;
    status.stuntType = STUNT_BASKETBALL;
    const RaceStatusOwner owner(status);

    float lens = 10.0f;
    for (float height : {80.0f, 75.0f, 70.0f, 64.0f, 60.0f, 50.0f})
    {
        CameraPlace::Place(place.driver, {0, height, 20});
        place.Advance(rig, 1);
        EXPECT_EQ(place.Eye(), (Vector3{0, 64, 0}));
        // The view follows the driver down to 64 m, the height of the camera, and stays level once
        // he is below it.
        const Vector3 seen = place.Seen({0, std::max(height, 64.0f), 20});
        EXPECT_NEAR(seen.y, 0, 1e-3f) << height;
        EXPECT_GE(place.node.fieldOfView, 0.15f * kHalfTurn);
        EXPECT_LE(place.node.fieldOfView, 0.75f * kHalfTurn);
        lens = place.node.fieldOfView;
    }
    // With the driver already below the camera, a place ten times farther away must not change the
    // lens.
    CameraPlace::Place(place.driver, {0, 50, 200});
    place.Advance(rig, 1);
    EXPECT_FLOAT_EQ(place.node.fieldOfView, lens) << "it does not widen again";
}
