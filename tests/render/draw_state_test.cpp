#include "support/drawing.h"

#include <gtest/gtest.h>

#include <cmath>

namespace
{
class DrawState : public ::testing::Test
{
protected:
    DrawState()
    {
        device_.LoadShaders();
        device_->Clear(kBefore, 1.0f, CLEAR_COLOUR | CLEAR_DEPTH);
        device_->BeginScene(0);
        material_.shader = device_->GetShader(16); // vertex colour only
        material_.flags = MATERIAL_TWO_SIDED;
    }

    uint32_t Result() { return device_.Pixel(30, 30); }

    static constexpr uint32_t kBefore = 0xFF204060;
    TestDevice device_;
    Material material_;
};

float Channel(uint32_t colour, int shift)
{
    return (colour >> shift & 255) / 255.0f;
}
} // namespace

TEST_F(DrawState, BlendModesMixAsTheirFactorsSay)
{
    constexpr uint32_t drawn = 0x80C08040;
    const float alpha = Channel(drawn, 24);
    struct Mode
    {
        float source, destination;
    };
    const Mode modes[] = {{1, 0},  {alpha, 1 - alpha}, {1, 1},         {alpha, 1},         {0, alpha},
                          {0, -1}, {0, 1 - alpha},     {1, 1 - alpha}, {1 - alpha, alpha}, {1, alpha},
                          {1, 0}};
    for (uint32_t mode = 0; mode < std::size(modes); ++mode) // the last one does not exist and counts as 0
    {
        device_->Clear(kBefore, 1.0f, CLEAR_COLOUR);
        material_.blendMode = mode;
        Fill(*device_, material_, drawn);
        uint32_t expected = 0;
        for (int shift = 0; shift < 24; shift += 8)
        {
            const float source = Channel(drawn, shift);
            const float factor = modes[mode].destination < 0 ? source : modes[mode].destination;
            const float mixed = source * modes[mode].source + Channel(kBefore, shift) * factor;
            expected |= static_cast<uint32_t>(std::lround(std::min(mixed, 1.0f) * 255)) << shift;
        }
        EXPECT_THAT(Result(), IsColour(expected)) << "mode " << mode;
    }
}

TEST_F(DrawState, AlphaTestDropsWhatIsNotGreater)
{
    material_.flags |= MATERIAL_ALPHA_TEST;
    material_.alphaReference = 100;
    Fill(*device_, material_, 0x64FFFFFF); // alpha 100
    EXPECT_EQ(Result(), kBefore);
    Fill(*device_, material_, 0x65FFFFFF);
    EXPECT_EQ(Result(), 0xFFFFFFFF);
}

TEST_F(DrawState, CullingHidesOneSideUnlessTheMaterialHasTwo)
{
    struct Case
    {
        int option;
        bool turned, visible;
    };
    material_.flags = 0;
    for (const Case& c : {Case{1, false, true},
                          {1, true, true},
                          {2, false, false},
                          {2, true, true},
                          {3, false, true},
                          {3, true, false}})
    {
        device_->Clear(kBefore, 1.0f, CLEAR_COLOUR | CLEAR_DEPTH);
        device_->SetRenderOption(RO_CULL, c.option);
        Fill(*device_, material_, 0xFFFFFFFF, 0.5f, c.turned);
        EXPECT_EQ(Result() != kBefore, c.visible) << "option " << c.option << ", turned " << c.turned;
    }
    material_.flags = MATERIAL_TWO_SIDED;
    Fill(*device_, material_, 0xFFFFFFFF, 0.5f, true);
    EXPECT_NE(Result(), kBefore);
}

TEST_F(DrawState, NearerObjectsHideFartherOnes)
{
    Fill(*device_, material_, 0xFF0000FF, 0.5f);
    Fill(*device_, material_, 0xFFFF0000, 0.6f);
    EXPECT_EQ(Result(), 0xFF0000FF);

    device_->SetRenderOption(RO_ZFUNC, 8); // always
    Fill(*device_, material_, 0xFFFF0000, 0.6f);
    EXPECT_EQ(Result(), 0xFFFF0000);
    device_->SetRenderOption(RO_ZFUNC, 4);

    // Clearing the depth works even after a material that does not write it.
    material_.flags |= MATERIAL_NO_DEPTH_WRITE;
    Fill(*device_, material_, 0xFF00FF00, 0.1f);
    device_->Clear(0, 1.0f, CLEAR_DEPTH);
    Fill(*device_, material_, 0xFFFFFF00, 0.9f);
    EXPECT_EQ(Result(), 0xFFFFFF00);
    Fill(*device_, material_, 0xFFFF00FF, 0.95f);
    EXPECT_EQ(Result(), 0xFFFF00FF);
}

TEST_F(DrawState, ClearAffectsOnlyTheViewport)
{
    device_->SetViewport(8, 4, 16, 32);
    device_->Clear(0xFFAABBCC, 1.0f, CLEAR_COLOUR);
    EXPECT_EQ(device_.Pixel(8, 4), 0xFFAABBCC);
    EXPECT_EQ(device_.Pixel(23, 35), 0xFFAABBCC);
    for (auto [x, y] : {std::pair{7, 4}, {8, 3}, {24, 35}, {23, 36}})
        EXPECT_EQ(device_.Pixel(x, y), kBefore) << x << ", " << y;
}
