/*
 * Runs the player and trackside cameras of one race on camera scripts that the fixture writes to
 * disk. A test moves the car or the driver, sets flags in the shared subject, steps a camera and
 * reads the outcome from the camera's node. The fixture's car cameras differ in height and its
 * trackside cameras in x, so a position tells which one is active. Scripts have to be written
 * before the manager loads them.
 */
#include "app/event_manager.h"
#include "app/race_status.h"
#include "camera/camera_manager.h"
#include "camera/camera_place.h"
#include "camera/camera_set_parser.h"
#include "core/file.h"
#include "support/database.h"
#include "support/fatal.h"
#include "support/work_folder.h"
#include "vehicle/player.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace
{
// Replaces a file that exists, so a test can swap the fixture's script for its own. The stream is
// a temporary that closes at the end of its statement, before a loader opens the file.
void WriteScript(const std::string& path, const std::string& text)
{
    std::filesystem::create_directories(std::filesystem::path(path).parent_path());
    std::ofstream(path) << text;
}

// A camera at x that covers the track from z = `from` to `to`.
std::string TrackCamera(float x, float from, float to)
{
    const std::string a = std::to_string(from), b = std::to_string(to);
    return "{ AnimationType = 1, PositionType = 1, TargetType = 2, ZoomType = 1, MinDisplayTime = 2,"
           " MaxDisplayTime = 5, PositionFrames = {{ Position = {" +
           std::to_string(x) +
           ", 3, 0} }}, TargetFrames = {{ Offset = {0, 0, 0} }}, ZoomFrames = {{ FOV = 60 }}," +
           " Area = { {-10, " + a + "}, {10, " + a + "}, {10, " + b + "}, {-10, " + b + "} } },\n";
}

// A race as the cameras see it: five car cameras, and two trackside cameras.
class CamerasOfARace : public ::testing::Test, protected CameraPlace
{
protected:
    CamerasOfARace()
    {
        // Camera i sits i metres above the car and is otherwise the same as the rest, which is
        // what CarCamera() relies on.
        std::string cars = "Cameras = {\n";
        for (int i = 0; i < 5; ++i)
            cars += "{ AnimationType = 1, PositionType = 3, TargetType = -1, ZoomType = 1,"
                    " PositionFrames = {{ Offset = {0, " +
                    std::to_string(i) + ", 0} }}, ZoomFrames = {{ FOV = 80 }} },\n";
        WriteScript("car/camera.ini", cars + "}");
        // The two areas overlap from z = 80 to 100: a car at 50 is seen by the first camera only,
        // at 150 by the second only, and at 90 by both.
        WriteScript("stage/data/camera.ini",
                    "Cameras = {\n" + TrackCamera(50, 0, 100) + TrackCamera(60, 80, 200) + "}");
        WriteScript(
            "data/drivers/ragdoll/camera.ini",
            "Cameras = {{ AnimationType = 1, PositionType = 2, TargetType = 2, ZoomType = 1,"
            " PositionFrames = {{ Offset = {0, 1.5, -4.5} }}, TargetFrames = {{ Offset = {0, 0, 0} }},"
            " ZoomFrames = {{ FOV = 75 }} }}");
        AcquireEventManager();
        cameras_.emplace();
        cameras_->CreatePlayerCameras(1);
        cameras_->LoadCarCameras(player_, "car/");
        cameras_->LoadTrackCameras(track);
        cameras_->GetEntry(0).SetPlayer(&player_);
        // The subject points at the fixture's own bodies, so a later Place() on the car or the
        // driver counts from the next step.
        subject_.car = &car;
        subject_.driver = &driver;
        subject_.driverHips = &driver;
    }
    ~CamerasOfARace() override
    {
        // Members outlive the destructor body, so without this reset the cameras would be
        // destroyed after the event manager has been released.
        cameras_.reset();
        ReleaseEventManager();
    }

    // A step is a hundredth of a second, so 100 steps make one second of camera time.
    void Step(GameCamera& camera, int steps = 1)
    {
        for (int i = 0; i < steps; ++i)
            camera.Update(kCameraStep, subject_);
    }
    // Which of the five car cameras is active, judged by its height.
    int CarCamera(GameCamera& camera)
    {
        // A new selection or flag takes effect in an update, so one step comes before the reading.
        // Rounding then absorbs small errors in the height.
        Step(camera);
        return static_cast<int>(std::lround(camera.node.local.Translation().y - car.Position().y));
    }
    float Side(GameCamera& camera)
    {
        Step(camera);
        return camera.node.local.Translation().x;
    }

    TestDatabase database_{R"(Data.Camera { CarCameraTracker {} CameraDamageShake {} FixedHead {}
        StuntCameraTracker {} GoalCameraBasketball {} GoalCameraTargets {} GoalCameraLocations {} })"};
    WorkFolder folder_;
    Player player_{1};
    CameraSubject subject_;
    std::optional<CameraManager> cameras_;
};
} // namespace

TEST_F(CamerasOfARace, ThePlayerPicksOne)
{
    PlayerCamera& camera = cameras_->GetEntry(0).playerCamera;
    EXPECT_EQ(CarCamera(camera), 0);
    // There are five cameras, 0 to 4, so 9 is held at the last one, and the next camera after that
    // wraps round to 0.
    camera.SelectCamera(9);
    EXPECT_EQ(CarCamera(camera), 4);
    EXPECT_FALSE(camera.GetDefinition()->speedZoom) << "inside the car the field of view is constant";
    camera.NextCamera();
    EXPECT_EQ(CarCamera(camera), 0);
    EXPECT_TRUE(camera.GetDefinition()->speedZoom);
    camera.NextCamera();
    // No step has shown camera 1 yet, so the reset has to keep the choice itself and not just the
    // camera last seen.
    cameras_->GetEntry(0).Reset();
    EXPECT_EQ(CarCamera(camera), 1) << "a restart keeps the choice";
}

TEST_F(CamerasOfARace, AThrownDriverIsFollowedUnlessSwitchedOff)
{
    PlayerCamera& camera = cameras_->GetEntry(0).playerCamera;
    Place(driver, {0, 1, 50});
    subject_.isDriverOut = true;
    Step(camera, 300);
    EXPECT_LT(Length(camera.node.local.Translation() - driver.Position()), 6);
    camera.showsThrownDriver = false;
    EXPECT_EQ(CarCamera(camera), 0);
}

TEST_F(CamerasOfARace, ThePodiumIsShownFromBehindThenFromTheFront)
{
    PlayerCamera& camera = cameras_->GetEntry(0).playerCamera;
    subject_.isOnPodium = true;
    Step(camera);
    EXPECT_LT(camera.node.local.Translation().z, -5);
    float nearest = 100;
    // Samples the move every 0.1 s for 6 s. A straight line from behind the car to its front would
    // bring the distance close to zero on the way.
    for (int i = 0; i < 60; ++i)
    {
        Step(camera, 10);
        nearest = std::min(nearest, Length(camera.node.local.Translation() - car.Position()));
    }
    EXPECT_GT(camera.node.local.Translation().z, 3);
    EXPECT_GT(nearest, 4) << "not through the car";
    subject_.isOnPodium = false;
    EXPECT_EQ(CarCamera(camera), 0) << "a restart restores the player's own";
}

TEST_F(CamerasOfARace, AWallBesideThePodiumKeepsTheCameraOutOfTheCars)
{
    PlayerCamera& camera = cameras_->GetEntry(0).playerCamera;
    subject_.isOnPodium = true;
    for (const float side : {-1.4f, 1.4f}) // solid from the car's side
    {
        // Flipping this sign along with the side reverses the order of the corners, so that each
        // wall turns its front to the car.
        const float along = side > 0.0f ? 100.0f : -100.0f;
        AddQuad({side, 0, along}, {side, 3, along}, {side, 3, -along}, {side, 0, -along});
        cameras_->GetEntry(0).Reset();
        for (int i = 0; i < 60; ++i)
        {
            Step(camera, 10);
            const Vector3 eye = camera.node.local.Translation() - car.Position();
            EXPECT_GT(Length(eye), 2.5f) << side << ", step " << 10 * i;
            // One test serves both sides: for the wall at -1.4, an eye at x = -1 gives 1.4 < 1.96
            // and passes, while x = -2 gives 2.8 and fails.
            EXPECT_LT(eye.x * side, side * side) << side << ", step " << 10 * i << ": behind the wall";
        }
    }
}

TEST_F(CamerasOfARace, TheTrackCutsBetweenItsCameras)
{
    CameraEntry& entry = cameras_->GetEntry(0);
    entry.ShowTrackCamera(true);
    GameCamera& camera = entry.Active();
    EXPECT_EQ(&camera, &entry.trackCamera);
    const auto driveTo = [this](float z) { Place(car, {0, 0.4f, z}); };
    driveTo(50);
    EXPECT_FLOAT_EQ(Side(camera), 50);
    driveTo(150);
    EXPECT_FLOAT_EQ(Side(camera), 50) << "it has just started";
    // MinDisplayTime is 2 s. These 200 steps carry the first camera past it, and as its area ends
    // at z = 100 the cut to the second follows.
    Step(camera, 200);
    EXPECT_FLOAT_EQ(Side(camera), 60);
    driveTo(90); // both see it
    Step(camera, 400);
    EXPECT_FLOAT_EQ(Side(camera), 60) << "it may stay";
    // Together with the steps before, this makes a little over 5 s, the MaxDisplayTime, so the cut
    // comes although the car is still in the area.
    Step(camera, 110);
    EXPECT_FLOAT_EQ(Side(camera), 50) << "but no longer than defined";
    driveTo(20);
    // Only the first camera covers z = 20, so when its 5 s are up no trackside camera is left to
    // cut to.
    Step(camera, 510);
    EXPECT_FLOAT_EQ(Side(camera), 0) << "no other camera sees it: the car's own";
}

TEST_F(CamerasOfARace, AStuntReplayShowsTheThrownDriver)
{
    RaceStatus status;
    status.rules = GR_STUNT;
    const RaceStatusOwner owner(status);
    std::string cars = "Cameras = {\n";
    for (const char* look : {"PositionType = 2, TargetType = 2", "PositionType = 3, TargetType = -1",
                             "PositionType = 4, TargetType = -1"})
        cars += std::string("{ AnimationType = 1, ZoomType = 1, ") + look +
                ", PositionFrames = {{ Offset = {0, 1, -5} }}, TargetFrames = {{ Offset = {0, 0, 0} }},"
                " ZoomFrames = {{ FOV = 80 }} },\n";
    WriteScript("car/camera.ini", cars + "}");
    cameras_->LoadCarCameras(player_, "car/");
    CameraEntry& entry = cameras_->GetEntry(0);
    entry.ShowTrackCamera(true);
    Place(car, {0, 0.4f, -50}); // out of range of any trackside camera
    Place(driver, {0, 1, -40});
    // A single run could end on a suitable camera by chance, so the throw is repeated eight times.
    for (int run = 0; run < 8; ++run)
    {
        subject_.isDriverOut = false;
        // These cameras give no display times, so the default maximum of 9 s applies, and 9.5 s is
        // long enough for a change of camera to fall due.
        Step(entry.trackCamera, 950);
        subject_.isDriverOut = true;
        Step(entry.trackCamera, 100);
        // The replay has had one second to leave a camera that no longer suits. It is then checked
        // once a second for 20 s, more than two full display times.
        for (int second = 0; second < 20; ++second, Step(entry.trackCamera, 100))
            ASSERT_FALSE(entry.trackCamera.GetDefinition()->GetDefinition().HasOwnOrientation()) << run;
    }
}

TEST_F(CamerasOfARace, MistakesInAFileAreReportedWithTheirLine)
{
    const std::string good = "AnimationType = 1, PositionType = 2, TargetType = 2, ZoomType = 1";
    const std::string frames =
        "PositionFrames = {{ Offset = {0, 0, 0} }}, TargetFrames = {{ Offset = {0, 0, 0} }}";
    struct Case
    {
        std::string camera, message;
    };
    // PositionFrames are checked first, then TargetFrames, then ZoomFrames, so a camera without
    // any is reported for its positions. The number of positions sets how many of the others are
    // expected: two positions and one target give "1 of 2".
    for (const Case& c :
         {Case{good + ", " + frames, "car/camera.ini: camera 1 has no ZoomFrames"},
          {good, "has no PositionFrames"},
          {good + ", PositionFrames = {}", "has no PositionFrames"},
          {good + ", PositionFrames = {{ Position = {0, 0, 0} }}", "has no Offset"},
          {good + ", PositionFrames = {{ Offset = {0, 0, 0} }, { Offset = {1, 0, 0} }}, TargetFrames = "
                  "{{ Offset = {0, 0, 0} }}",
           "has 1 of 2 TargetFrames"},
          {"AnimationType = 4", "has the AnimationType 4, expected 1 to 3"},
          {"AnimationType = 1, PositionType = 2, TargetType = -1, ZoomType = 1", "TargetType must be"}})
    {
        WriteScript("car/camera.ini", "Cameras = { { " + c.camera + " } }");
        EXPECT_FATAL(cameras_->LoadCarCameras(player_, "car/"), c.message);
    }
    WriteScript("car/camera.ini", "Cameras = {}");
    EXPECT_FATAL(cameras_->LoadCarCameras(player_, "car/"), "car/camera.ini: expected at least one camera");
    EXPECT_FATAL(cameras_->LoadCarCameras(player_, "nowhere/"), "nowhere/camera.ini: expected at least one");
}

TEST_F(CamerasOfARace, MissingValuesHaveDefaults)
{
    // The first camera leaves out clipping, display times and area. The second has two positions
    // but three animation frames, and the positions decide: Size() is 2 and the third time is
    // dropped.
    WriteScript("car/camera.ini", R"(Cameras = {
        { AnimationType = 1, PositionType = 3, TargetType = -1, ZoomType = 1,
          PositionFrames = {{ Offset = {0, 1, 0} }}, ZoomFrames = {{ FOV = 80 }} },
        { AnimationType = 3, PositionType = 1, TargetType = 1, ZoomType = 2, LodLevel = 0, NearClipping = 2,
          PositionFrames = {{ Position = {0, 1, 0} }, { Position = {5, 1, 0} }},
          AnimationFrames = {{ Time = 1 }, { Time = 2 }, { Time = 3 }},
          TargetFrames = {{ Position = {0, 0, 0} }, { Position = {0, 0, 0} }},
          ZoomFrames = {{ FOV = 80, VirtualDistance = 9 }, { FOV = 80, VirtualDistance = 9 }},
          Area = { {0, 0}, {1, 0}, {0, 1} } } })");
    cameras_->LoadCarCameras(player_, "car/");
    const CameraSet& set = *cameras_->CarCameras(player_);
    const CameraDefinition &mounted = set[0].GetDefinition(), &timed = set[1].GetDefinition();
    EXPECT_EQ(set[0].ownCar, CAR_AROUND_CAMERA);
    EXPECT_EQ(mounted.nearClipping, 0.5f);
    EXPECT_EQ(mounted.farClipping, 1000);
    EXPECT_EQ(mounted.minDisplayTime, 4);
    EXPECT_EQ(mounted.maxDisplayTime, 9);
    EXPECT_FALSE(mounted.area);
    EXPECT_EQ(set[1].ownCar, CAR_SHOWN);
    EXPECT_EQ(timed.nearClipping, 2);
    EXPECT_EQ(timed.Size(), 2);
    EXPECT_EQ(timed.frames[1].time, 2);
    EXPECT_TRUE(timed.area->Contains(0.2f, 0.2f));
}

TEST_F(CamerasOfARace, ToolsStartFromTemplates)
{
    WriteScript("data/scripts/cameratemplates.ked", R"(Templates = { { Name = "Beside the road",
        Camera = { AnimationType = 1, PositionType = 2, TargetType = 2, ZoomType = 1,
            PositionFrames = {{ Offset = {5, 1, 0} }}, TargetFrames = {{ Offset = {0, 0, 2} }},
            ZoomFrames = {{ FOV = 60 }} },
        ConvertTo = { PositionType = 1 } } })");
    const CameraTemplates templates;
    ASSERT_EQ(templates.GetCount(), 1);
    EXPECT_EQ(templates.GetName(0), "Beside the road");
    Place(car, {100, 0, 50});
    // ConvertTo changes the position alone: the offset {5, 1, 0} from a car at {100, 0, 50}
    // becomes the fixed place {105, 1, 50}, while the target stays an offset from the body.
    const CameraDefinition camera = templates.Create(0, car.pose, car.pose);
    EXPECT_EQ(camera.position, KeyedPosition);
    EXPECT_EQ(camera.frames[0].position, (Vector3{105, 1, 50}));
    EXPECT_EQ(camera.target, BodyOffsetTarget);
}
