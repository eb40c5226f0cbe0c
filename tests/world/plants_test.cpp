#include "render/camera_node.h"
#include "support/drawing.h"
#include "world/plant_renderer.h"
#include "world/track_scene.h"
#include "writers/plant_writer.h"

#include <gtest/gtest.h>

#include <cmath>

namespace
{
// White plants on level ground, 1 m high and wide, for a camera that looks along z.
class Plants : public testing::Test
{
protected:
    Plants()
    {
        device_.LoadShaders();
        source_.smallest = source_.largest = {{{0.5f, 1}, {0.5f, 1}, {0.5f, 1}, {0.5f, 1}}};
        source_.groundAt = [](float, float) { return -0.5f; };
        camera_.projection = {-0.1f, 0.1f, -0.1f, 0.1f, 1, 500};
        texture_ = PlainTexture(*device_, 0xFFFFFFFF);
    }

    void Grow()
    {
        const PlantFiles files = WritePlants(source_);
        scene_.plantTree.Read(files.tree, "tree");
        plants_.Read(files.geometry, "plants", scene_.plantTree.ClusterCount());
        plants_.ReadColours(files.colours, "colours");
        plants_.material.textures[0] = texture_.get();
        plants_.material.blendMode = BLEND_ALPHA;
        plants_.material.flags = MATERIAL_NO_DEPTH_WRITE | MATERIAL_TWO_SIDED;
        renderer_.SetDatabase(plants_);
    }

    uint32_t InTheMiddle()
    {
        device_->Clear(0xFF000000, 1, CLEAR_COLOUR | CLEAR_DEPTH);
        device_->BeginScene(0);
        device_->SetCamera(camera_.world);
        device_->SetProjection(camera_.projection);
        renderer_.Draw(camera_, scene_, 0);
        device_->EndScene();
        return device_.Pixel(32, 32) & 0xFFFFFF;
    }

    TestDevice device_;
    TextureRef texture_;
    PlantSource source_;
    TrackScene scene_;
    PlantDatabase plants_;
    PlantRenderer renderer_;
    CameraNode camera_;
};
} // namespace

TEST_F(Plants, FadeBeforeTheyEnd)
{
    source_.plants = {{0, 0}, {100, 100}};
    Grow();
    const auto from = [&](float distance)
    {
        camera_.world.SetTranslation({0, 0, -distance});
        return InTheMiddle();
    };
    EXPECT_EQ(from(20), 0xFFFFFFu);
    EXPECT_THAT(from(60), IsColour(0xAAAAAAu));
    EXPECT_EQ(from(80), 0u);
    EXPECT_EQ(from(90), 0u);
    EXPECT_EQ(from(0.5f), 0u) << "too close to the camera";
}

// They write no depth, so the draw order decides.
TEST_F(Plants, CoverWhatIsBehindThem)
{
    for (int i = 0; i < 40; ++i)
        source_.plants.push_back(
            {.x = 0, .z = static_cast<float>(i), .colour = 0x060606u * static_cast<uint32_t>(i)});
    source_.plants.push_back({100, 50});
    Grow();
    for (const float distance : {-5.0f, 10.2f, 30.2f})
    {
        camera_.world.SetTranslation({0, 0, distance});
        const int nearest = static_cast<int>(std::floor(std::max(distance, -1.0f))) + (distance > 0 ? 2 : 1);
        EXPECT_NEAR(InTheMiddle() & 255, 6 * nearest, 6 * 5) << distance;
    }
}

// Whatever the tree culls is not in the view.
TEST_F(Plants, AreFoundFromEverywhere)
{
    for (int i = 0; i < 900; ++i)
        source_.plants.push_back({static_cast<float>(i % 30 * 7), static_cast<float>(i / 30 * 7)});
    Grow();
    for (int i = 0; i < 900; i += 37)
    {
        const Vector3 plant{static_cast<float>(i % 30 * 7), 0, static_cast<float>(i / 30 * 7)};
        for (const float angle : {0.3f, 2.0f, 4.1f})
        {
            MatrixRotationY(camera_.world, angle);
            camera_.world.SetTranslation(plant - camera_.world.Row(2) * 6);
            EXPECT_NE(InTheMiddle(), 0u) << "plant " << i << " at " << angle;
        }
    }
}
