#include "core/file.h"
#include "core/property_db.h"
#include "physics/physics_world.h"
#include "race/scene_effects.h"
#include "race/scene_renderer.h"
#include "race/scene_surroundings.h"
#include "render/camera_node.h"
#include "render/texture_manager.h"
#include "shapes/stage.h"
#include "support/device.h"
#include "support/mounted_archive.h"
#include "world/dynamic_object_set.h"
#include "world/particle_manager.h"
#include "world/race_track.h"

#include <gtest/gtest.h>

namespace
{
// The props of the data set's stages, and a box as heavy as a car that is sent through them.
class PropsOnStages : public testing::Test
{
protected:
    PropsOnStages()
    {
        device_.LoadShaders();
        device_->SetRenderOption(RO_CULL, CULL_COUNTER_CLOCKWISE);
        AcquireTextureManager();
        PropertyDb::LoadBinaryDatabase("data/Database/Rallion2.db");
        ParticleManager::Startup();
        shape_.box.half = {0.9f, 0.5f, 2.1f};
        shape_.SetInertia({1.6f, 1.7f, 0.4f});
        car_.shape = &shape_;
        car_.SetMass(1300);
        car_.category = 8;
        car_.collideMask = 29;
        car_.flags |= BodyFlags::NeverSleeps;
        // It has no wheels, and slides over the ground.
        car_.flags &= ~BodyFlags::TrackCollision;
    }
    ~PropsOnStages() override
    {
        world_.RemoveBody(car_);
        effects_.reset();
        ParticleManager::Shutdown();
        track_.reset();
        ReleaseTextureManager();
        PropertyDb::Shutdown();
    }

    void Load(const Stage& stage)
    {
        track_ = std::make_unique<RaceTrack>(TrackPaths{"data/Tracks/Forest/", stage.folder, stage.folder}, 0,
                                             nullptr);
        track_->SetPhysicsWorld(world_);
        world_.contactCallback = [](const ImpactEvent&) {};
        renderer_ = std::make_unique<SceneRenderer>();
        renderer_->CreateViews(1);
        renderer_->CopyEnvironment(*track_);
        AddSurroundings(*renderer_, *track_);
        effects_ = std::make_unique<SceneEffects>(*renderer_, *track_, 1);
        Props().AddToWorld(world_, track_->scene);
        Props().Reset();
    }
    DynamicObjectSet& Props() { return *track_->dynamicObjects; }

    void Drive(const Vector3& from, const Vector3& velocity)
    {
        Matrix4 pose;
        const Vector3 forward = Normalized(velocity);
        pose.SetRow(0, Cross({0, 1, 0}, forward));
        pose.SetRow(2, forward);
        pose.SetTranslation(from);
        car_.SetPose(pose);
        car_.linearVelocity = velocity;
        world_.AddBody(car_);
        world_.EnableBody(car_);
    }
    void Run(float seconds, const Vector3& eye, const Vector3& target)
    {
        for (int i = 0; i < std::lround(seconds * 100); ++i)
        {
            world_.Step();
            Props().UpdateFrame();
            ParticleManager::Tick(10);
            if (i % 4 == 0)
                Take("", eye, target);
        }
    }
    void Take(const std::string& name, const Vector3& eye, const Vector3& target)
    {
        world_.RunMovedCallbacks();
        track_->scene.FlushPendingUpdates();
        CameraNode camera;
        camera.world = LightBasis(eye - target);
        camera.world.SetTranslation(eye);
        camera.nearDistance = 0.2f;
        camera.farDistance = track_->maxVisibility;
        camera.fieldOfView = 1.27f;
        device_.FillImages(!name.empty());
        device_->Clear(0xFF566B5C, 1, CLEAR_COLOUR);
        device_->BeginScene(1);
        renderer_->RenderViews({{WholeScreen(camera)}});
        device_->EndScene();
        if (!name.empty())
            device_.SavePng("pictures/props-" + name + ".png");
    }

    const MountedArchive archive_;
    TestDevice device_{1280, 720, 4};
    PhysicsWorld world_;
    std::unique_ptr<RaceTrack> track_;
    std::unique_ptr<SceneRenderer> renderer_;
    std::unique_ptr<SceneEffects> effects_;
    RigidBody car_;
    BodyShape shape_;
};
} // namespace

// To look at: pictures/props-*.png.
TEST_F(PropsOnStages, ACarGoesThroughTheSoupBowl)
{
    Load(Stages()[1]);
    const Vector3 eye{14, 5, -30}, middle{0, 1, -4};
    Take("bowl-before", eye, middle);
    Take("bowl-above", {0, 45, -40}, {0, 0, 0});
    Take("bowl-pile", {20, 1.8f, 12}, {14, 0.8f, 6.5f});
    Run(1, eye, middle);
    EXPECT_TRUE(world_.SimulatedBodies().empty()) << "all of them stay where they were placed";
    // Through cones, crates and an empty drum into one with fuel, and on into the fire in the middle.
    const Vector3 away{0.3827f, 0, -0.9239f};
    Drive(away * 33 + Vector3{0, 0.6f, 0}, away * -20);
    for (int i = 0; i < 5; ++i)
    {
        Run(0.45f, eye, middle);
        Take("bowl-" + std::to_string(i), eye, middle);
    }
    int gone = 0, moved = 0;
    for (const auto& prop : Props().Objects())
    {
        gone += !prop->body.Has(BodyFlags::InCollision);
        moved += !prop->body.Has(BodyFlags::Untouched);
    }
    EXPECT_GE(gone, 1) << "fuel blows up";
    EXPECT_GE(moved, 6);

    world_.RemoveBody(car_);
    Props().Reset();
    ParticleManager::Reset();
    Take("bowl-restart", eye, middle);
    for (const auto& prop : Props().Objects())
        EXPECT_LT(Length(prop->body.Position() - prop->placement.matrix.Translation()), 1e-4f);
}

TEST_F(PropsOnStages, WiresCrossNeitherTheRoadNorTheFinishBanner)
{
    constexpr float kLongest = 30, kBanner = 18; // m
    for (const Stage& stage : Stages())
    {
        if (std::ranges::count(stage.props, "Pole", &Stage::PropRow::kind) == 0)
            continue;
        SCOPED_TRACE(stage.folder);
        const RaceTrack track({"data/Tracks/Forest/", stage.folder, stage.folder}, 0, nullptr);
        EXPECT_FALSE(track.dynamicObjects->Wires().empty());
        for (const auto& wire : track.dynamicObjects->Wires())
        {
            const Vector3 from = wire->first.Position(), to = wire->second.Position();
            EXPECT_LT(Length(to - from), kLongest);
            EXPECT_GT(Length((from + to) * 0.5f - stage.gates.back().place), kBanner);
        }
    }
}

TEST_F(PropsOnStages, APoleOfPineHollowTakesItsWireDown)
{
    const Stage& stage = Stages()[0];
    Load(stage);
    ASSERT_FALSE(Props().Wires().empty());
    Run(1, {0, 50, 0}, {1, 0, 0});
    EXPECT_TRUE(world_.SimulatedBodies().empty());
    const Vector3 top = Props().Wires().front()->second.Position();
    const Station pole = stage.line.At(stage.line.FindNearest(top.x, top.z).distance);
    const Vector3 eye = pole.At(3, 2.5f) - pole.forward * 22, target = pole.At(-8, 2.5f);
    Take("wires-before", eye, target);
    Drive(pole.At(-9, 0.7f) - pole.forward * 12, pole.forward * 22 - pole.right * 5);
    Run(3, eye, target);
    Take("wires-after", eye, target);
    EXPECT_TRUE(std::ranges::any_of(Props().Wires(), [](const auto& wire)
                                    { return wire->first.isLoose || wire->second.isLoose; }));

    // The props in the corners.
    int number = 0;
    for (const auto& prop : Props().Objects())
        if (prop->placement.kind == "Board" && number < 3)
        {
            const Vector3 place = prop->body.Position();
            const Station road = stage.line.At(stage.line.FindNearest(place.x, place.z).distance);
            Take("bend-" + std::to_string(number++), road.At(0, 2) - road.forward * 12,
                 road.At(0, 1) + road.forward * 12);
        }
}
