#include "core/file.h"
#include "render/sprite_sheet.h"
#include "render/texture_manager.h"
#include "support/counting_device.h"
#include "support/drawing.h"
#include "writers/tga_writer.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace
{
constexpr float kPi = std::numbers::pi_v<float>;

void WriteText(const std::string& path, std::string_view text)
{
    EXPECT_TRUE(KCORE::WriteWholeFile(path, std::as_bytes(std::span(text))));
}

// A white sheet, registered while it lives.
struct Sheet
{
    Sheet()
    {
        EXPECT_TRUE(KCORE::WriteWholeFile("hud/dash.tga",
                                          WriteTga(256, 128, std::vector<uint32_t>(256 * 128, 0xFFFFFFFF))));
        WriteText("hud/dash.ked", "dash_size = { 256, 128 }\n"
                                  "dash = { dial = { 0, 0, 64, 32 },\n"
                                  "  lamp = { { 64, 0, 8, 16 }, { 72, 0, 16, 8 } } }\n");
        AcquireTextureManager();
        AcquireSpriteSheetRegistry();
        const SpriteSheetRegistry::Request requests[] = {{"dial", &dial}, {"lamp", &lamp}};
        GetSpriteSheetRegistry()->Load("hud", "dash", requests);
    }
    ~Sheet()
    {
        ReleaseSpriteSheetRegistry();
        ReleaseTextureManager();
    }

    SpriteSheet *dial = nullptr, *lamp = nullptr;
};

TEST(SpriteSheet, UsesUnitsOfTheVirtualScreen)
{
    const WorkFolder folder;
    CountingDevice device(1280, 960);
    const Sheet sheet;
    const auto last = [&device] { return device.sprites.back(); };

    sheet.dial->Draw(320, 240, 0.5f);
    EXPECT_EQ(last().x0, 640);
    EXPECT_EQ(last().x1, 768);
    EXPECT_EQ(last().y0, 480);
    EXPECT_EQ(last().y1, 544);
    EXPECT_EQ(last().colour, 0x80FFFFFF);
    EXPECT_FLOAT_EQ(last().u0, 0.001953125f);
    EXPECT_FLOAT_EQ(last().v0, 0.00390625f);
    EXPECT_FLOAT_EQ(last().u1, 0.25195313f);
    EXPECT_FLOAT_EQ(last().v1, 0.25390625f);

    sheet.lamp->frame = 1;
    sheet.lamp->DrawPart({0.5f, 1}, {0, 0.5f}, 10, 10, 1, 2);
    EXPECT_EQ(last().x1 - last().x0, 32);
    EXPECT_EQ(last().y1 - last().y0, 16);
    EXPECT_FLOAT_EQ(last().u0, 80.5f / 256);
    EXPECT_FLOAT_EQ(last().v1, 4.5f / 128);

    sheet.lamp->DrawFaded(100, 100, 1); // in pixels
    EXPECT_EQ(last().x0, 100);
    EXPECT_EQ(last().x1, 132);

    device.sprites.clear();
    sheet.dial->Draw(-65, 0);
    sheet.dial->Draw(0, 481);
    EXPECT_TRUE(device.sprites.empty());
    sheet.dial->Draw(-63, 0);
    EXPECT_EQ(device.sprites.size(), 1u);
}

// Checks every pixel against the sector. Those on the border may go either way.
TEST(SpriteSheet, FillsGaugesLikeAClock)
{
    TestDevice device(640, 480); // one unit is one pixel
    device.LoadShaders();
    device->BeginScene(0);
    const Sheet sheet;

    const struct
    {
        Vector2 pivot;
        float start, sweep;
    } rows[] = {
        {{0.5f, 0.5f}, 0, 0.3f},     {{0.5f, 0.5f}, 1, 3},       {{0.5f, 0.5f}, 2, 5.5f},
        {{0.5f, 0.5f}, -1, 2 * kPi}, {{0.5f, 0.5f}, 2, -1},      {{0, 1}, kPi / 2, 0.8f},
        {{1, 0.5f}, 5.5f, 1.5f},     {{0.5f, 1.4f}, 1.2f, 0.6f}, {{0.5f, 1.4f}, 1.8f, 5.8f},
        {{0.5f, 0.5f}, 1, 0},
    };
    for (const auto& row : rows)
    {
        const Vector2 centre{16 + 64 * row.pivot.x, 32 + 32 * row.pivot.y};
        device->Clear(0xFF000000, 1, CLEAR_COLOUR | CLEAR_DEPTH);
        device->Begin2D();
        device->SetSpriteMaterial(sheet.dial->material);
        sheet.dial->DrawClipped(centre.x, centre.y, row.start, row.sweep, row.pivot, 1, 1);
        device->End2D();

        const float from = std::min(row.start, row.start + row.sweep) + kPi, sweep = std::abs(row.sweep);
        const std::vector<uint32_t> picture = device->ReadBackBuffer();
        int wrong = 0;
        for (int y = 0; y < 96; ++y)
            for (int x = 0; x < 96; ++x)
            {
                const float dx = static_cast<float>(x) - centre.x, dy = static_cast<float>(y) - centre.y;
                const float turned = std::remainder(std::atan2(dy, dx) - from - sweep / 2, 2 * kPi);
                const float beyond = (std::abs(turned) - sweep / 2) * std::hypot(dx, dy); // pixels
                const bool isInPicture = x >= 16 && x < 80 && y >= 32 && y < 64;
                const bool isDrawn = (picture[y * 640 + x] & 0xFFFFFF) != 0;
                if (std::abs(beyond) > 1 || sweep >= 2 * kPi || !isInPicture)
                    wrong += isDrawn != (isInPicture && beyond <= 0);
            }
        EXPECT_EQ(wrong, 0) << row.pivot.x << ", " << row.pivot.y << ": " << row.start << ", " << row.sweep;
    }
}

TEST(SpriteSheet, RotatesAboutItsPivot)
{
    const WorkFolder folder;
    CountingDevice device(1280, 480);
    const Sheet sheet;
    sheet.dial->DrawRotated(0x80FF0000, {0, 0.5f}, 100, 100, kPi / 2, 0.5f, 1);
    const auto& corners = device.quads.at(0);
    const float expected[4][2] = {{116, 100}, {116, 164}, {84, 164}, {84, 100}};
    for (int i = 0; i < 4; ++i)
    {
        EXPECT_NEAR(corners[i].x, expected[i][0] * 2, 0.001f);
        EXPECT_NEAR(corners[i].y, expected[i][1], 0.001f);
        EXPECT_EQ(corners[i].colour, 0x40FF0000u);
    }
}

TEST(SpriteSheet, DrawsNothingForAMissingSprite)
{
    TestDevice device(16, 16);
    device.LoadShaders();
    device->BeginScene(0);
    const Sheet sheet;
    SpriteSheet* none = nullptr;
    const SpriteSheetRegistry::Request request[] = {{"none", &none}};
    testing::internal::CaptureStderr();
    GetSpriteSheetRegistry()->Load("hud", "dash", request);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "hud/dash.ked has no sprite \"none\"\n");
    device->Clear(0xFF102030, 1, CLEAR_COLOUR | CLEAR_DEPTH);
    device->Begin2D();
    device->SetSpriteMaterial(none->material);
    none->DrawScaled({}, 0, 0, 16, 16);
    device->End2D();
    EXPECT_EQ(device.Pixel(4, 4), 0xFF102030);
}
} // namespace
