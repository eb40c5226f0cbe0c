#include "world/sun_flare.h"

#include "render/material_pass.h"
#include "render/render_queue.h"
#include "render/texture_manager.h"
#include "render/track_objects.h"
#include "support/drawing.h"
#include "support/fixed_things.h"
#include "world/track.h"
#include "writers/tga_writer.h"

#include <gtest/gtest.h>

#include <fstream>
#include <optional>

namespace
{
// A camera that looks into the sun, and one white reflection at the centre of its view.
class SunGlare : public testing::Test
{
protected:
    SunGlare()
    {
        device_.LoadShaders();
        const Bytes white = WriteTga(4, 4, std::vector<uint32_t>(16, 0xFFFFFFFF));
        std::ofstream("white.tga", std::ios::binary)
            .write(reinterpret_cast<const char*>(white.data()), static_cast<std::streamsize>(white.size()));
        std::ofstream("sun.ked") << R"(
            GlowMap = "white.tga" FlareMap = "white.tga" GlowSize = 8
            Flares = { { UVTopLeft = { 0, 0 }, UVBottomRight = { 1, 1 }, Size = 30, Sharpness = 1,
                         Location = 0, AngleScale = 0, AngleRotation = 0 } })";
        AcquireTextureManager();
        flare_.emplace("sun.ked");
        flare_->position = {0, 0, 1000};
        camera_.projection = {-0.2f, 0.2f, -0.2f, 0.2f, 0.2f, 500};
        camera_.nearDistance = 0.2f;
        wallMaterial_.UseShader(SHADER_SCENERY);
    }
    ~SunGlare() override
    {
        flare_.reset();
        ReleaseTextureManager();
    }

    // From `left` to the right, 50 m away.
    void BuildWall(float left)
    {
        constexpr float z = 50, half = 10;
        corners_ = {{left, -half, z, 0, 0, 0},
                    {left, half, z, 0, 0, 0},
                    {half, -half, z, 0, 0, 0},
                    {half, half, z, 0, 0, 0}};
        surface_.material = &wallMaterial_;
        surface_.format = kSpriteVertexFormat;
        surface_.stride = sizeof(SpriteVertex);
        surface_.primitive = PrimitiveType::TriangleStrip;
        surface_.vertexCount = 4;
        surface_.primitiveCount = 2;
        surface_.vertexData = corners_.data();
        wall_.surface = &surface_;
        FixedThings things;
        things.Add(wall_, {(left + half) / 2, 0, z}, {(half - left) / 2, half, 1});
        things.StandIn(track_.scene);
    }

    void Begin()
    {
        device_->Clear(0xFF000000, 1, CLEAR_COLOUR | CLEAR_DEPTH);
        device_->BeginScene(0);
        device_->SetRenderOption(RO_ZWRITE, 0);
        device_->SetRenderOption(RO_ZFUNC, ZFUNC_ALWAYS);
    }
    // In the first of two views. The other camera is beyond the wall, where nothing hides the sun.
    uint32_t Reflection()
    {
        CameraNode other;
        other.world.SetTranslation({0, 0, 100});
        Begin();
        device_->PushRenderTarget();
        flare_->UpdateVisibility(0, camera_, track_, queue_);
        flare_->UpdateVisibility(1, other, track_, queue_);
        device_->PopRenderTarget();
        device_->SetViewport(0, 0, 64, 64);
        flare_->DrawLensFlare(0, camera_);
        device_->EndScene();
        return device_.Pixel(32, 32) & 255;
    }

    TestDevice device_;
    Track track_;
    std::optional<SunFlare> flare_;
    CameraNode camera_;
    RenderQueue queue_;
    Material wallMaterial_;
    Surface surface_;
    std::vector<SpriteVertex> corners_;
    TrackDecoration wall_;
};
} // namespace

TEST_F(SunGlare, DisappearsBehindObjects)
{
    EXPECT_EQ(Reflection(), 255u);
    BuildWall(0);
    EXPECT_NEAR(Reflection(), 128, 12) << "half of the sun";
    BuildWall(-10);
    EXPECT_EQ(Reflection(), 0u);
    flare_->position = {0, 0, -1000};
    EXPECT_EQ(Reflection(), 0u) << "behind the camera";
}

// Glow and reflections are drawn in the view's own viewport.
TEST_F(SunGlare, StaysInItsView)
{
    Begin();
    device_->SetViewport(32, 0, 32, 32);
    flare_->DrawGlow(camera_);
    device_->EndScene();
    EXPECT_NE(device_.Pixel(48, 16) & 255, 0u);
    EXPECT_EQ(device_.Pixel(16, 16) & 255, 0u);
    EXPECT_EQ(device_.Pixel(32, 48) & 255, 0u);
}
