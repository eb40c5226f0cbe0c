#include "core/file.h"
#include "core/property_db.h"
#include "race/scene_renderer.h"
#include "render/camera_node.h"
#include "render/texture_manager.h"
#include "shapes/stage.h"
#include "support/device.h"
#include "world/race_track.h"

#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>

namespace
{
// The stages of the data set as a race loads and draws them.
class StagePictures : public testing::TestWithParam<int>
{
protected:
    StagePictures()
    {
        KCORE::File::UseKFS(archive_.c_str());
        device_.LoadShaders();
        AcquireTextureManager();
        PropertyDb::LoadBinaryDatabase("data/Database/Rallion2.db");
        track_ = std::make_unique<RaceTrack>(TrackPaths{"data/Tracks/Forest/", stage_.folder, stage_.folder},
                                             0, nullptr);
        track_->LoadStartPoints();
    }
    ~StagePictures() override
    {
        track_.reset();
        ReleaseTextureManager();
        PropertyDb::Shutdown();
        KCORE::File::UseKFS(nullptr);
    }

    void Take(const std::string& name, const Vector3& eye, const Vector3& target)
    {
        SceneRenderer renderer;
        renderer.CreateViews(1);
        renderer.CopyEnvironment(*track_);
        renderer.SetDrawer(ViewStage::Sky, [&](SceneView& view) { track_->DrawSky(*view.camera); });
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

    const Stage& stage_ = Stages()[GetParam()];
    const std::string archive_ = std::filesystem::absolute("../demo.kfs");
    TestDevice device_{1280, 720};
    std::unique_ptr<RaceTrack> track_;
};
} // namespace

// To look at: pictures/stage-*.png.
TEST_P(StagePictures, ShowTheGridAndTheWholeStage)
{
    const StartPoint& start = track_->startPoints.front();
    const Vector3 ahead = start.orientation.Row(2), up{0, 1, 0};
    Take("grid", start.position - ahead * 6 + up * 2, start.position + ahead * 30);
    Take("above", start.position - ahead * 30 + up * 40, start.position + ahead * 60);
    const Station far = stage_.line.At(start.position.x + 400);
    Take("road", far.place + up * 2, far.place + far.forward * 30 + up * 2);
}

// Whoever stands between walls sees the same with less.
TEST_P(StagePictures, AreTheSameWithoutWhatIsHidden)
{
    const auto countVisible = [this]
    {
        CameraNode camera;
        camera.world.SetTranslation({10, 2, 5});
        std::vector<VisibleObject> visible;
        track_->scene.CullForView(visible, camera, 1000);
        return visible.size();
    };
    const auto look = [this](float angle)
    {
        const Vector3 eye{10 * std::cos(angle), 1.5f, 25 * std::sin(angle)};
        Take("hidden", eye, eye + Vector3{std::sin(angle), 0.1f, std::cos(angle)});
        return device_->ReadBackBuffer();
    };
    std::vector<std::vector<uint32_t>> pictures;
    for (int i = 0; i < 6; ++i)
        pictures.push_back(look(static_cast<float>(i)));
    const size_t few = countVisible();
    track_->scene.visibility = {};
    for (int i = 0; i < 6; ++i)
        EXPECT_TRUE(look(static_cast<float>(i)) == pictures[i]) << "view " << i;
    EXPECT_EQ(few < countVisible(), stage_.room.has_value());
}

INSTANTIATE_TEST_SUITE_P(All, StagePictures, testing::Range(0, static_cast<int>(Stages().size())));
