#include "render/image.h"
#include "render/tiled_picture.h"
#include "support/drawing.h"

#include <gtest/gtest.h>

namespace
{
// Dark on the left and bright on the right.
Image Ramp(int width, int height)
{
    Image image(width, height, FORMAT_X8R8G8B8);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            reinterpret_cast<uint32_t*>(image.Row(y))[x] = 255 * x / (width - 1) * 0x010101u;
    return image;
}

// Low texture quality allows 512 pixels, so the image needs two textures.
TEST(TiledPicture, ShowsNoSeams)
{
    for (const int width : {700, 1400})
    {
        TestDevice device(width, 8);
        device.LoadShaders();
        device->SetTextureQuality(0);
        device->BeginScene(0);
        TiledPicture picture;
        picture.Reload(Ramp(700, 4));
        picture.Draw(1);
        const std::vector<uint32_t> pixels = device->ReadBackBuffer();
        for (int i = 1; i < width * 8; ++i)
        {
            const int step = static_cast<int>(pixels[i] & 255) - static_cast<int>(pixels[i - 1] & 255);
            ASSERT_TRUE(step == 0 || step == 1 || i % width == 0)
                << i % width << " of " << width << ": " << step;
        }
        EXPECT_THAT(device.Pixel(width - 1, 0), IsColour(0xFFFFFFFF));
    }
}

TEST(TiledPicture, FadesOrLetsTheGroundShineThrough)
{
    TestDevice device(8, 8);
    device.LoadShaders();
    device->BeginScene(0);
    Image white(16, 1, FORMAT_X8R8G8B8);
    std::fill(white.pixels.begin(), white.pixels.end(), std::byte{255});
    TiledPicture picture;
    picture.Reload(white);
    const auto drawn = [&](auto draw)
    {
        device->Clear(0xFF0000FF, 1, CLEAR_COLOUR);
        draw();
        return device.Pixel(4, 4);
    };
    EXPECT_THAT(drawn([&] { picture.Draw(0.4f); }), IsColour(0xFF666666));
    EXPECT_THAT(drawn([&] { picture.Draw(0); }), IsColour(0xFF000000));
    EXPECT_THAT(drawn([&] { picture.DrawColoured(0xFFFF8000); }), IsColour(0xFFFF8000));
    EXPECT_THAT(drawn([&] { picture.DrawColoured(0x80FF0000); }), IsColour(0xFF80007F));

    picture.Load("data/menu/missing.tga");
    EXPECT_THAT(drawn([&] { picture.Draw(1); }), IsColour(0xFF0000FF));
}
} // namespace
