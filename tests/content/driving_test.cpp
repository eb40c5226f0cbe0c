/*
 * Drives a car by scripted keys and takes pictures of it as it slides. One test runs on the full
 * forest track, where the fixture wires sky, skid marks and particles into a SceneRenderer and a
 * camera follows the car; the other uses plain ground and a film strip. Keys stay pressed until
 * they are assigned again, so each manoeuvre builds on the speed and slide left by the one before.
 * The expectations only ask for smoke and for enough colours.
 */
#include "content/road.h"
#include "film_strip.h"
#include "race/scene_renderer.h"
#include "render/camera_node.h"
#include "render/texture_manager.h"
#include "support/mounted_archive.h"
#include "support/test_drive.h"
#include "world/particle_manager.h"
#include "world/race_track.h"
#include "world/skid_mark.h"

#include <gtest/gtest.h>

// Screenshots of cars in motion, to look at.

namespace
{
// The evening at Pine Hollow, from a camera that follows a car.
class OnItsStage : public testing::Test
{
protected:
    OnItsStage()
    {
        device_.LoadShaders();
        AcquireTextureManager();
        ParticleManager::Startup();
        const std::string forest = "data/Tracks/Forest/";
        track_ = std::make_unique<RaceTrack>(TrackPaths{forest, forest + "Forest1/", forest + "Forest1/A/"},
                                             0, nullptr);
        track_->SetPhysicsWorld(world_);
        // The particles borrow the track's own material, so this has to wait until the track is
        // loaded.
        ParticleManager::SetMaterial(&track_->particleMaterial);
        ParticleManager::SetGlobalColor(track_->weather.particleColor);
        renderer_.CreateViews(1);
        renderer_.CopyEnvironment(*track_);
        // The drawers keep a reference to the fixture and look up track_ when a view is rendered,
        // so the track must exist for as long as frames are drawn.
        renderer_.SetDrawer(ViewStage::Sky, [&](SceneView& view) { track_->DrawSky(*view.camera); });
        renderer_.SetDrawer(ViewStage::SkidMarks,
                            [&](SceneView& view) { SkidMark::DrawAll(track_->skidMaterial, *view.camera); });
        renderer_.SetDrawer(ViewStage::Particles,
                            [&](SceneView& view) { ParticleManager::DrawView(view.index, *view.camera); });
        camera_.nearDistance = 0.2f;
        camera_.farDistance = track_->maxVisibility;
        camera_.fieldOfView = 1.2f;
    }
    ~OnItsStage() override
    {
        // Reset by hand, because members are destroyed only after this body has run, and by then
        // the texture manager would have been released.
        track_.reset();
        ParticleManager::Shutdown();
        ReleaseTextureManager();
    }

    void Draw(const Vector3& eye, const Vector3& target)
    {
        camera_.world = LightBasis(eye - target);
        // Set after the basis, since that assignment replaces the whole matrix. The pending
        // updates are then flushed before rendering, so that the frame shows the scene as it is
        // after the latest step.
        camera_.world.SetTranslation(eye);
        track_->scene.FlushPendingUpdates();
        device_->BeginScene(1);
        renderer_.RenderSingleView(camera_);
        device_->EndScene();
    }

    const MountedArchive archive_;
    const TestDatabase database_;
    TestDevice device_{1280, 720, 4};
    PhysicsWorld world_;
    std::unique_ptr<RaceTrack> track_;
    SceneRenderer renderer_;
    CameraNode camera_;
};
} // namespace

TEST_F(OnItsStage, ACarSlidesRoundTheHairpin)
{
    TestDriver driver(*track_, MARLIN, false, TestDriver::FILES);
    const Matrix4 start = RoadAt(470);
    driver.car->Reset(start.Translation(), start, 19);
    driver.keys = {.right = true};
    // Steer right, pull the handbrake at step 60, then countersteer with gas at step 130. That
    // last assignment also lets go of the handbrake and of the right key, since keys not named
    // fall back to their defaults.
    for (int step = 0; step < 160; ++step)
    {
        if (step == 60)
            driver.keys.handbrake = true;
        if (step == 130)
            driver.keys = {.gas = true, .left = true};
        driver.Step();
        ParticleManager::Tick(10);
        const RigidBody& body = driver.car->body;
        // Draws at steps 9, 19 and so on. The saved steps 119 and 159 are among them, so each file
        // shows the frame just drawn.
        if (step % 10 == 9)
            Draw(body.Position() - body.pose.Row(2) * 6 + Vector3{0, 2, 0},
                 body.Position() + Vector3{0, 0.5f, 0});
        if (step == 119 || step == 159)
            device_.SavePng("pictures/hairpin-" + std::to_string(step) + ".png");
    }
    EXPECT_GT(ParticleManager::GetCounts(0).sprites, 10) << "its tyres smoke";
}

TEST(Driving, LeansSteersAndSlides)
{
    const MountedArchive archive;
    const TestDatabase database;
    AcquireTextureManager();
    {
        // The inner scope destroys the car and the strip before the texture manager is released.
        FilmStrip strip(5, 640, 480);
        TestGround ground;
        TestDriver driver(ground, MARLIN, false, TestDriver::FILES);
        // The camera's place is given in the car's own space, so it turns and leans with the car.
        const auto take = [&](const Vector3& from)
        {
            const Matrix4& pose = driver.car->body.pose;
            SceneNode* const nodes[] = {&driver.car->model.root, &driver.car->driver.Node()};
            strip.Take(nodes, TransformPoint(from, pose), pose.Translation());
        };
        driver.Run(0.5f);
        take({2.6f, 0.6f, 3.4f});
        driver.keys.gas = true;
        // Waits for a speed, not a time, so that the slides start at 22 m/s however quickly the
        // car accelerates.
        while (driver.SpeedAhead() < 22.0f)
            driver.Step();
        driver.keys = {.right = true};
        driver.Run(0.5f);
        take({-1.5f, 0.3f, 4.2f});
        driver.keys.handbrake = true;
        driver.Run(0.5f);
        take({0.0f, 1.5f, -5.0f});
        driver.keys = {.gas = true, .left = true};
        driver.Run(0.4f);
        take({2.6f, 0.9f, 3.4f});
        driver.keys = {.brake = true};
        driver.Run(0.5f);
        take({4.4f, 0.0f, 0.0f});
        strip.Save("driving");
        EXPECT_GT(strip.ColoursOfLast(), 1000u);
    }
    ReleaseTextureManager();
}
