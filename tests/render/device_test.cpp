#include "render/image.h"
#include "render/material.h"
#include "render/texture.h"
#include "support/device.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdlib>

namespace
{
MATCHER_P(Colour, expected, "")
{
    for (int shift = 0; shift < 24; shift += 8)
        if (std::abs(static_cast<int>(arg >> shift & 255) -
                     static_cast<int>(uint32_t(expected) >> shift & 255)) > 1)
            return false;
    return true;
}
} // namespace

TEST(Device, DrawsASpriteOnItsPixels)
{
    TestDevice device(64, 64);
    device.LoadShaders();
    Image image(4, 4, FORMAT_A8R8G8B8);
    const auto colourOf = [](int i) { return 0xFF000000 | (255 - i * 16) << 16 | i * 16; };
    for (int i = 0; i < 16; ++i)
        reinterpret_cast<uint32_t*>(image.pixels.data())[i] = colourOf(i);
    const TextureRef texture =
        device->CreateTextureFromImage(nullptr, image, TEXTURE_ONE_LEVEL | TEXTURE_32_BIT);
    ASSERT_TRUE(texture);
    Material material;
    material.textures[0] = texture.get();
    material.shader = device->GetShader(0);

    device->Clear(0xFF102030, 1.0f, CLEAR_COLOUR | CLEAR_DEPTH);
    device->BeginScene(0);
    device->Begin2D();
    device->SetSpriteMaterial(&material);
    // Texture coordinates move by half a texel, because pixel centres lie on whole numbers.
    constexpr float half = 0.5f / 4;
    device->AddSprite({10, 20, 14, 24, half, half, 1 + half, 1 + half, 0xFFFFFFFF});
    device->End2D();
    device->EndScene();
    device->Present();

    for (int i = 0; i < 16; ++i)
        EXPECT_THAT(device.Pixel(10 + i % 4, 20 + i / 4), Colour(colourOf(i))) << i;
    for (auto [x, y] : {std::pair{9, 20}, {14, 20}, {10, 19}, {10, 24}})
        EXPECT_EQ(device.Pixel(x, y), 0xFF102030) << x << ", " << y;
}

TEST(Device, CompilesEveryEffectOfTheDataSet)
{
    TestDevice device;
    device.LoadShaders();
    for (const auto& file : std::filesystem::directory_iterator("data/shader"))
    {
        if (file.path().extension() == ".sha")
        {
            EXPECT_TRUE(device->CreateShader("Default", file.path(), 1));
        }
    }
}
