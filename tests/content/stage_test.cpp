#include "app/settings.h"
#include "core/file.h"
#include "core/property_db.h"
#include "physics/physics_world.h"
#include "race/scene_effects.h"
#include "race/scene_renderer.h"
#include "race/scene_surroundings.h"
#include "render/camera_node.h"
#include "render/texture_manager.h"
#include "shapes/ground_finder.h"
#include "shapes/stage.h"
#include "support/database.h"
#include "support/device.h"
#include "support/fatal.h"
#include "support/mounted_archive.h"
#include "world/dynamic_object_set.h"
#include "world/particle_manager.h"
#include "world/race_track.h"

#include <gtest/gtest.h>

#include <cmath>
#include <malloc.h>
#include <map>

namespace
{
// The game's files and a device that draws them.
class GameFiles
{
public:
    GameFiles()
    {
        GetSettings().visual.sunFlare = true;
        device.LoadShaders();
        device->SetAspect(16, 9);
        device->SetRenderOption(RO_MIPFILTER, 2);
        device->SetRenderOption(RO_FILTER, FILTER_ANISOTROPIC);
        device->SetRenderOption(RO_ANISOTROPY, 8);
        AcquireTextureManager();
    }
    ~GameFiles() { ReleaseTextureManager(); }

private:
    const MountedArchive archive_;

public:
    TestDevice device{1280, 720};
};

// The stages of the data set, as a race loads and draws them.
class StagePictures : public testing::TestWithParam<int>
{
protected:
    StagePictures()
    {
        PropertyDb::LoadBinaryDatabase("data/Database/Rallion2.db");
        ParticleManager::Startup();
        Load();
    }
    ~StagePictures() override
    {
        track_.reset();
        ParticleManager::Shutdown();
        PropertyDb::Shutdown();
    }

    void Load()
    {
        track_.reset();
        TextureManager& textures = *GetTextureManager();
        textures.ReleaseGroup(TEXTURES_TRACK);
        track_ = std::make_unique<RaceTrack>(TrackPaths{"data/Tracks/Forest/", stage_.folder, stage_.folder},
                                             0, nullptr);
        for (int i = 0; i < textures.GetCount(TEXTURES_TRACK); ++i)
            textures.LoadNextPending(TEXTURES_TRACK);
        track_->LoadStartPoints();
    }

    void Take(const std::string& name, const Vector3& eye, const Vector3& target)
    {
        SceneRenderer renderer;
        renderer.CreateViews(1);
        renderer.CopyEnvironment(*track_);
        AddSurroundings(renderer, *track_);
        const SceneEffects effects(renderer, *track_, 1);
        CameraNode camera;
        camera.world = LightBasis(eye - target);
        camera.world.SetTranslation(eye);
        camera.nearDistance = 0.2f;
        camera.farDistance = track_->maxVisibility;
        camera.fieldOfView = 1.27f;
        device_->Clear(0xFFFF00FF, 1, CLEAR_COLOUR);
        device_->BeginScene(1);
        renderer.RenderViews({{WholeScreen(camera)}});
        device_->EndScene();
        device_.SavePng("pictures/stage-" + std::to_string(GetParam()) + "-" + name + ".png");
    }

    void ShowSideRoad(const SideRoad& way)
    {
        const Vector3 up{0, 1, 0};
        const auto look = [&](const std::string& name, const Station& from)
        { Take(name, from.place + up * 2, from.place + from.forward * 30 + up * 2); };
        look("fork-far", stage_.line.At(way.From() - 45));
        look("fork", stage_.line.At(way.From() - 10));
        look("side-road", way.At(0.3f * way.Length()));
        look("side-road-end", way.At(0.8f * way.Length()));
        look("join", stage_.line.At(way.To() - 45));
        const Station middle = way.At(0.5f * way.Length());
        Take("side-road-above", middle.place + up * 110 - middle.forward * 60, middle.place);
    }

    // Each stunt from its start, from just before its edge, from above, and from the cameras at its target.
    void ShowGames()
    {
        const GroundFinder ground(stage_.shape());
        for (size_t i = 0; i < stage_.grid.size(); ++i)
        {
            const std::string name = "game-" + std::to_string(i + 1);
            const Vector3 start = stage_.grid[i].place;
            const float road = ground.At(start.x, *stage_.edge - 2)->height;
            const Vector3 edge{start.x, road, *stage_.edge};
            Take(name + "-start", start + Vector3{0, 2, -6}, start + Vector3{0, 1, 30});
            Take(name + "-edge", edge + Vector3{0, 3, -32}, edge + Vector3{0, 5, 60});
            Take(name + "-above", edge + Vector3{-36, 34, -30}, edge + Vector3{0, -4, 70});
        }
        for (const auto& [name, eye, target] : stage_.goalViews)
            Take("goal-" + name, eye, target);
    }

    const Stage& stage_ = Stages()[GetParam()];
    GameFiles files_;
    TestDevice& device_ = files_.device;
    std::unique_ptr<RaceTrack> track_;
};
} // namespace

// To look at: pictures/stage-*.png.
TEST_P(StagePictures, ShowTheGridAndTheWholeStage)
{
    device_.FillImages(TestDevice::kKeepsImages);
    PhysicsWorld world;
    track_->physicsWorld = &world;
    track_->dynamicObjects->AddToWorld(world, track_->scene);
    track_->dynamicObjects->Reset();
    const StartPoint& start = track_->startPoints.front();
    const Vector3 ahead = start.orientation.Row(2), up{0, 1, 0};
    Take("grid", start.position - ahead * 6 + up * 2, start.position + ahead * 30);
    Take("above", start.position - ahead * 30 + up * 40, start.position + ahead * 60);
    const Station far = stage_.line.At(start.position.x + 400);
    Take("road", far.place + up * 2, far.place + far.forward * 30 + up * 2);
    if (stage_.sideRoad)
        ShowSideRoad(*stage_.sideRoad);
    if (stage_.edge)
        ShowGames();
    track_.reset(); // before the physics world
}

class ArenaPictures : public StagePictures
{
};

TEST_P(ArenaPictures, HaveSoftOrHardEdges)
{
    const StartPoint& start = track_->startPoints.front();
    const auto look = [&](bool isSoft)
    {
        GetSettings().visual.alphaBlend = isSoft;
        const Vector3 eye = start.position + Vector3{0, 2, 0};
        Take(isSoft ? "soft-edges" : "hard-edges", eye, eye + start.orientation.Row(2));
        return device_->ReadBackBuffer();
    };
    const std::vector<uint32_t> hard = look(false);
    EXPECT_TRUE(look(true) != hard) << "of the crowd";
}

// Between walls, the view is the same with fewer objects drawn.
TEST_P(StagePictures, AreNotChangedByCulling)
{
    const auto countVisible = [this]
    {
        CameraNode camera;
        camera.world.SetTranslation({10, 2, 5});
        std::vector<VisibleObject> visible;
        track_->scene.CullForView(visible, camera, 1000);
        return visible.size();
    };
    const auto eyeAt = [](float angle) { return Vector3{10 * std::cos(angle), 1.5f, 25 * std::sin(angle)}; };
    const auto look = [&](float angle)
    {
        const Vector3 eye = eyeAt(angle);
        Take("hidden", eye, eye + Vector3{std::sin(angle), 0.1f, std::cos(angle)});
        return device_->ReadBackBuffer();
    };
    std::map<float, std::vector<uint32_t>> pictures; // by view angle, where objects may be hidden
    for (const float angle : {0.0f, 1.0f, 2.0f, 3.0f, 4.0f, 5.0f})
        if (track_->scene.visibility.From(eyeAt(angle)).row)
            pictures[angle] = look(angle);
    EXPECT_EQ(!pictures.empty(), stage_.room.has_value());
    const size_t few = countVisible();
    track_->scene.visibility = {};
    for (const auto& [angle, picture] : pictures)
        EXPECT_TRUE(look(angle) == picture) << "view " << angle;
    EXPECT_EQ(few < countVisible(), stage_.room.has_value());
}

TEST_P(StagePictures, LeaveNoMemoryBehind)
{
    const auto usedAfter = [this](int races)
    {
        for (int i = 0; i < races; ++i)
            Load();
        const struct mallinfo2 memory = mallinfo2();
        return static_cast<double>(memory.uordblks + memory.hblkhd);
    };
    const double before = usedAfter(1);
    constexpr double kNoise = 2e6; // of the allocator and the driver; leaking five stages would take far more
    EXPECT_LT(usedAfter(5), before + kNoise);
}

// A weather's own values override its settings, and a stage's override the track's.
TEST(TrackSettings, ComeFromTheNearestTable)
{
    const GameFiles files;
    const TestDatabase database(R"(
        Data.Physics.TireDynamics {}
        Data.Rain {
            int DefaultEAX = 4
            vector3 SunPosition = 0 1 0
            Settings {
                vector3 SunPosition = 3 4 0
                float SunIntensity = 7
                vector4 AmbientColor = 0.5 0 0 0
                string SkyDomeFile = "evening"; string Reflection = "evening"
                string LuminanceFilterAdd = "ramp"; string LuminanceFilterSub = "ramp"
                string HorizonTexture = ""; string FlareFile = ""
                Atmosphere {}
            }
        }
        Data.Track.Forest.Forest1 {
            float MaxVisibility = 500
            bool WaterPlane = true
            A { ref[] Weather = Data.Rain }
            B { float MaxVisibility = 90; ref[] Weather = Data.Rain, Data.Rain }
        })");
    Track track({"data/Tracks/Forest/", "data/Tracks/Forest/Forest1/", "data/Tracks/Forest/Forest1/A/"});
    track.LoadSettings({"Forest", "Forest1", "A"}, 0, nullptr, 0);
    EXPECT_EQ(track.maxVisibility, 500);
    EXPECT_TRUE(track.hasWater);
    EXPECT_EQ(track.defaultEAX, 4);
    EXPECT_NEAR(track.sunBasis.Row(2).y, -1, 1e-5f) << "the sun of the shadows";
    EXPECT_EQ(track.weather.sunPosition.x, 3) << "the sun on cars";
    EXPECT_EQ(track.weather.sunIntensity, 1) << "it is baked into the colour";
    EXPECT_EQ(track.weather.ambientColor.w, 1);

    track.LoadSettings({"Forest", "Forest1", "B"}, 1, nullptr, 0);
    EXPECT_EQ(track.maxVisibility, 90);
    EXPECT_FATAL(track.LoadSettings({"Forest", "Forest1", "C"}, 0, nullptr, 0),
                 "Data.Track.Forest.Forest1.C");
}

// A track looks the same in either direction.
std::vector<int> StagesWithTheirOwnGround()
{
    std::vector<int> stages;
    for (size_t i = 0; i < Stages().size(); ++i)
        if (Stages()[i].ground.empty() || Stages()[i].ground == Stages()[i].folder)
            stages.push_back(static_cast<int>(i));
    return stages;
}
INSTANTIATE_TEST_SUITE_P(SoupBowl, ArenaPictures, testing::Values(1));
INSTANTIATE_TEST_SUITE_P(All, StagePictures, testing::ValuesIn(StagesWithTheirOwnGround()));
