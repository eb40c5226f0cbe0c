#include "camera/camera_place.h"

#include <gtest/gtest.h>

#include <cmath>

TEST(CameraRig, InterpolatesBetweenKeysOverTime)
{
    CameraPlace place;
    CameraDefinition camera;
    camera.animation = TimeAnimation;
    camera.position = KeyedPosition;
    camera.target = KeyedTarget;
    camera.frames = {{.time = 1, .position = {0, 5, 0}, .target = {0, 5, 50}, .fov = 90},
                     {.time = 2, .position = {10, 5, 0}, .target = {10, 5, 50}, .fov = 60},
                     {.time = 1, .position = {20, 5, 0}, .target = {20, 5, 50}, .fov = 30}};
    CameraRig rig = MakeRig(camera);
    rig.Init(place.context);
    struct Case
    {
        int steps; // since the previous one
        float x, fov;
    };
    for (const Case& c : {Case{1, 0, 90}, {50, 5, 75}, {50, 10, 60}, {150, 17.5f, 37.5f}, {200, 20, 30}})
    {
        place.Advance(rig, c.steps);
        EXPECT_NEAR(place.Eye().x, c.x, 0.02f);
        EXPECT_NEAR(place.node.fieldOfView, c.fov * kHalfTurn / 180, 0.002f);
    }
    EXPECT_EQ(place.node.velocity, Vector3{}) << "it is at rest";

    rig.fixedKey = 1;
    place.Advance(rig, 1);
    EXPECT_FLOAT_EQ(place.Eye().x, 10);
}

TEST(CameraRig, ItsFirstStepIsACut)
{
    CameraPlace place;
    CameraRig rig = MakeRig(ChaseCamera());
    place.node.local.SetTranslation({500, 0, 0});
    rig.Init(place.context);
    place.Advance(rig, 1);
    EXPECT_EQ(place.node.velocity, Vector3{}) << "a listener there would hear everything chirp";
    place.car.linearVelocity = {0, 0, 20};
    for (int i = 0; i < 100; ++i)
    {
        CameraPlace::Place(place.car, place.car.Position() + Vector3{0, 0, 0.2f});
        place.Advance(rig, 1);
    }
    ExpectNear(place.node.velocity, {0, 0, 20}, 0.1f);
}

TEST(CameraRig, AVirtualDistanceKeepsTheCarsSize)
{
    CameraPlace place;
    CameraDefinition camera;
    camera.position = KeyedPosition;
    camera.target = BodyOffsetTarget;
    camera.zoom = VirtualDistanceZoom;
    camera.frames = {{.position = {0, 0.42f, 0}, .fov = 90, .virtualDistance = 10}};
    CameraRig rig = MakeRig(camera);
    for (float distance : {5.0f, 10.0f, 80.0f})
    {
        CameraPlace::Place(place.car, {0, 0.42f, distance});
        place.Advance(rig, 1);
        EXPECT_NEAR(std::tan(place.node.fieldOfView) * distance, 10.0f, 0.01f);
        EXPECT_FLOAT_EQ(place.node.nearDistance, 3.0f);
    }
}

TEST(CameraRig, FollowsTheCarSmoothly)
{
    CameraPlace place;
    CameraDefinition camera;
    camera.animation = CarPositionAnimation;
    camera.position = KeyedPosition;
    camera.target = BodyOffsetTarget;
    for (float z : {0.0f, 40.0f, 80.0f, 120.0f})
        camera.frames.push_back({.carPosition = {0, 0, z}, .position = {15, 3, z * 0.5f}, .fov = 60});
    CameraRig rig = MakeRig(camera);
    rig.Init(place.context);
    float fastest = 0.0f;
    const auto drive = [&](int steps, float speed)
    {
        for (int i = 0; i < steps; ++i)
        {
            CameraPlace::Place(place.car, place.car.Position() + Vector3{0, 0, speed * kCameraStep});
            place.Advance(rig, 1);
            fastest = std::max(fastest, Length(place.node.velocity));
        }
    };
    drive(200, 30);
    EXPECT_NEAR(place.Eye().z, 30, 1);
    EXPECT_LT(fastest, 16);
    // The car is reset by 60 m, but the camera only has to move by 30.
    CameraPlace::Place(place.car, {0, 0, 0});
    drive(1, 0);
    EXPECT_GT(place.Eye().z, 25) << "it does not jump with the car";
    drive(400, 0);
    EXPECT_NEAR(place.Eye().z, 0, 0.5f);
    EXPECT_LT(fastest, 151);
}

// A camera in the driver's eyes leans with the head, and the horizon must tilt alike whichever way the car is
// heading.
TEST(CameraRig, TheDriversHeadLeansWithTheCar)
{
    CameraDefinition eyes;
    eyes.position = FixedHeadPosition;
    eyes.frames = {{.position = {0, 0.05f, 0.1f}, .fov = 78}};
    for (float yaw : {0.0f, 0.5f, 1.0f, 1.5f})
    {
        CameraPlace place;
        CameraRig rig = MakeRig(eyes);
        CameraPlace::Place(place.car, {3, 1, 5}, yaw * kHalfTurn);
        place.context.head = {-0.35f, 0.5f, -0.2f};
        place.Advance(rig, 1);
        const Matrix4& car = place.car.pose;
        ExpectNear(place.Eye(), TransformPoint({-0.35f, 0.55f, -0.1f}, car), 1e-5f, "at rest");
        ExpectNear(place.node.local.Row(2), car.Row(2), 1e-5f, "at rest");

        place.context.headMotion = {0, 0, -1}; // braking hard
        place.Advance(rig, 1);
        const Vector3 up = place.node.local.Row(1);
        EXPECT_NEAR(Dot(up, car.Row(0)), 0, 1e-5f) << "no roll";
        EXPECT_NEAR(Dot(up, car.Row(2)), 0.05f, 0.01f) << "the head nods";
        EXPECT_GT(Dot(place.Eye() - car.Translation(), car.Row(2)), -0.1f) << "forwards";

        place.context.headMotion = {};
        place.context.looksBack = true;
        place.Advance(rig, 1);
        ExpectNear(place.Eye(), TransformPoint({-0.35f, 0.55f, 0.1f}, car), 1e-5f, "looking back");
        ExpectNear(place.node.local.Row(2), -car.Row(2), 1e-5f, "looking back");
    }
}

TEST(CameraRig, AMountedCameraRisesWhenTheCarLiesOnItsRoof)
{
    CameraDefinition bonnet;
    bonnet.position = FixedOffsetPosition;
    bonnet.frames = {{.position = {0, 0.75f, 0.5f}, .fov = 78}};
    CameraPlace place;
    CameraRig rig = MakeRig(bonnet);
    Matrix4 onRoof;
    MatrixRotationZ(onRoof, kHalfTurn);
    onRoof.SetTranslation({0, 0.8f, 0});
    place.car.SetPose(onRoof);
    place.Advance(rig, 1);
    ExpectNear(place.Eye(), {0, 0.35f, 0.5f}, 1e-4f);
}

TEST(CameraDefinition, ToolsConvertBetweenItsKinds)
{
    CameraPlace place;
    CameraPlace::Place(place.car, {30, 2, -10}, 1.0f);
    const Matrix4& car = place.car.pose;
    CameraDefinition camera;
    camera.target = BodyOffsetTarget;
    camera.frames = {{.position = {0, 2, -6}, .target = {0, 0.5f, 1}, .fov = 60},
                     {.position = {4, 1, 0}, .target = {1, 0, 0}, .fov = 50}};
    const auto seen = [&](const CameraDefinition& definition)
    {
        CameraRig rig = MakeRig(definition);
        rig.fixedKey = 1;
        place.Advance(rig, 1);
        return place.node.local;
    };
    const Matrix4 before = seen(camera);
    const Vector3 offset = camera.frames[1].position;
    ConvertPosition(camera, KeyedPosition, car);
    ConvertTarget(camera, KeyedTarget, car, car);
    ConvertZoom(camera, VirtualDistanceZoom);
    EXPECT_FLOAT_EQ(camera.frames[1].virtualDistance, 10);
    ConvertZoom(camera, FovZoom);
    for (int row = 0; row < 4; ++row)
        ExpectNear(seen(camera).Row(row), before.Row(row), 1e-4f);
    ConvertPosition(camera, BodyOffsetPosition, car);
    ExpectNear(camera.frames[1].position, offset, 1e-4f);
}

TEST(CameraArea, ContainsPointsBetweenItsCorners)
{
    const CameraArea arrow({{0, 0}, {10, 0}, {10, 10}, {5, 3}, {0, 10}});
    for (const auto& [x, z, isInside] : {std::tuple{5.0f, 1.0f, true},
                                         {1, 5, true},
                                         {9, 5, true},
                                         {5, 5, false},
                                         {15, 5, false},
                                         {5, -1, false}})
        EXPECT_EQ(arrow.Contains(x, z), isInside) << x << ", " << z;
    EXPECT_FALSE(CameraArea().Contains(0, 0));
}
