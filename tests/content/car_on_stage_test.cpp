#include "core/file.h"
#include "core/property_db.h"
#include "physics/physics_world.h"
#include "race/scene_renderer.h"
#include "race/scene_surroundings.h"
#include "render/camera_node.h"
#include "render/texture_manager.h"
#include "shapes/stage.h"
#include "support/device.h"
#include "support/mounted_archive.h"
#include "vehicle/car.h"
#include "vehicle/player.h"
#include "world/race_track.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <numeric>

// On the grid in the evening sun, with the forest reflected in the paint: pictures/grid.png.
TEST(CarOnStage, MirrorsItsSurroundings)
{
    const MountedArchive archive;
    TestDevice device(1600, 900, 4);
    device.LoadShaders();
    device->SetRenderOption(RO_CULL, 3);
    AcquireTextureManager();
    PropertyDb::LoadBinaryDatabase("data/Database/Rallion2.db");
    {
        const Stage& stage = Stages()[0];
        PhysicsWorld world;
        RaceTrack track(TrackPaths{"data/Tracks/Forest/", stage.folder, stage.folder}, 0, nullptr);
        track.SetPhysicsWorld(world);
        track.LoadStartPoints();
        std::vector<std::unique_ptr<Player>> players;
        for (int i = 0; i < 5; ++i)
        {
            players.push_back(std::make_unique<Player>(i + 1));
            Player& player = *players.back();
            player.carSkin = i + 1;
            player.car = std::make_unique<Car>(player, CarParams(i, {}));
            player.car->Load(nullptr);
            player.car->AttachToTrack(track);
            player.car->SetPhysicsActive(true);
            player.car->Reset(track.startPoints[i].position, track.startPoints[i].orientation);
            player.car->BeginFrame(0, 10);
            player.car->EndFrame();
        }
        for (const int group : {TEXTURES_TRACK, TEXTURES_CARS})
            for (int i = GetTextureManager()->GetCount(group); i > 0; --i)
                GetTextureManager()->LoadNextPending(group);
        track.scene.FlushPendingUpdates();

        SceneRenderer renderer;
        renderer.CreateViews(1);
        renderer.CopyEnvironment(track);
        AddSurroundings(renderer, track);
        CameraNode camera;
        const Matrix4& pose = players[1]->car->body.pose;
        const Vector3 eye = TransformPoint({3.2f, 1.0f, 5.2f}, pose),
                      target = TransformPoint({-0.6f, 0, -1}, pose);
        camera.world = LightBasis(eye - target);
        camera.world.SetTranslation(eye);
        camera.nearDistance = 0.1f;
        camera.farDistance = track.maxVisibility;
        camera.fieldOfView = 1.2f;
        const auto draw = [&](const char* picture)
        {
            device->BeginScene(1);
            renderer.RenderViews({{WholeScreen(camera)}});
            device->EndScene();
            device.SavePng(picture);
        };
        draw("pictures/grid.png");

        // The second car is blue, and little else is.
        const std::vector<uint32_t> pixels = device->ReadBackBuffer();
        const auto isBlue = [](uint32_t colour) { return (colour & 255) > (colour >> 16 & 255) + 60; };
        EXPECT_GT(std::ranges::count_if(pixels, isBlue), 25000);
        for (const Material* paint : players[1]->car->model.materials.paint)
            EXPECT_EQ(paint->textures[1], track.cubeMaps[0].get());

        // A car that was just reset is transparent, so it is drawn after everything behind it.
        Player& player = *players[1];
        const std::vector<Surface*>& surfaces = player.car->model.body->lods.levels[0].mesh->surfaces;
        const int usual = surfaces[0]->Bucket();
        player.trackReset.BeginGhost(player, 5000);
        player.car->EndFrame();
        draw("pictures/ghost.png");
        for (const Surface* surface : surfaces)
            EXPECT_EQ(surface->Bucket(), BUCKET_CAR_GLASS);
        const std::vector<uint32_t> withDriver = device->ReadBackBuffer();
        player.car->driver.Node().hidden = true;
        draw("pictures/ghost_without_driver.png");
        const std::vector<uint32_t> without = device->ReadBackBuffer();
        EXPECT_GT(std::transform_reduce(without.begin(), without.end(), withDriver.begin(), 0, std::plus(),
                                        std::not_equal_to()),
                  5000)
            << "also in front of the road";
        player.trackReset.EndGhost(player);
        player.car->EndFrame();
        EXPECT_EQ(surfaces[0]->Bucket(), usual);
    }
    PropertyDb::Shutdown();
    ReleaseTextureManager();
}
