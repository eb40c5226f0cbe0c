// What light does after the picture is drawn, or in front of it.
#include "art/canvas.h"
#include "art/noise.h"
#include "art/style.h"
#include "builder/data_set.h"
#include "writers/tga_writer.h"

#include <functional>

namespace
{
// The same value in all four channels.
Bytes Grey(int width, int height, const std::function<float(float x, float y)>& value)
{
    std::vector<uint32_t> argb;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
        {
            const float grey = value((static_cast<float>(x) + 0.5f) / static_cast<float>(width),
                                     (static_cast<float>(y) + 0.5f) / static_cast<float>(height));
            argb.push_back(static_cast<uint32_t>(grey * 255.0f + 0.5f) * 0x01010101u);
        }
    return WriteTga(width, height, argb);
}

// Small waves that repeat, as slopes: red to the right, green downwards, blue up.
Canvas Waves()
{
    constexpr int kSide = 256;
    const auto height = [](float x, float y) { return Clouds(x / 32, y / 32, 4, kSide / 32, 91) * 14; };
    Canvas canvas(kSide, kSide);
    canvas.FillAll(
        [&](float x, float y)
        {
            const float dx = height(x + 1, y) - height(x - 1, y), dy = height(x, y + 1) - height(x, y - 1);
            const Vector3 normal = Normalized({-dx, -dy, 2});
            return Colour{normal.x * 0.5f + 0.5f, normal.y * 0.5f + 0.5f, normal.z * 0.5f + 0.5f, 1};
        });
    return canvas;
}

// One lamp's glow, added to what lies behind it.
Canvas Glow()
{
    constexpr float kMiddle = 64;
    Canvas canvas(128, 128);
    canvas.FillAll(Colour{0, 0, 0, 1});
    canvas.FillAll(
        [](float x, float y)
        {
            const float away = std::min(std::hypot(x - kMiddle, y - kMiddle) / kMiddle, 1.0f);
            return Mix(style::kPaper, style::kSun, away).WithAlpha((1 - away) * (1 - away) * (1 - away));
        });
    return canvas;
}
} // namespace

void MakeFiles(DataSet& files)
{
    files.Add("data/global/filters/ramp.tga", Grey(256, 1, [](float x, float) { return x; }));
    // Speed blurs the edges of the screen and leaves its middle sharp.
    files.Add("data/global/filters/radialblur.tga",
              Grey(128, 128,
                   [](float x, float y) { return Smooth(0.18f, 0.68f, std::hypot(x - 0.5f, y - 0.5f)); }));
    files.Add("data/global/water/water_normal.tga", ToTga(Waves()));
    files.Add("data/global/flares/Track_Flares.tga", ToTga(Glow()));
}
