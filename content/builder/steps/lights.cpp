// Textures for light effects, on the finished frame or in front of it.
#include "art/canvas.h"
#include "art/noise.h"
#include "art/style.h"
#include "builder/data_set.h"
#include "core/format_text.h"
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

// A normal map of small waves that tiles: red to the right, green down, blue up.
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

// For additive blending. `colour` depends on the distance from the middle, which is 1 at the edge.
Canvas Glow(int side, const std::function<Colour(float away)>& colour)
{
    const float middle = static_cast<float>(side) / 2;
    Canvas canvas(side, side);
    canvas.FillAll(Colour{0, 0, 0, 1});
    canvas.FillAll([&](float x, float y)
                   { return colour(std::min(std::hypot(x - middle, y - middle) / middle, 1.0f)); });
    return canvas;
}

Colour LampGlow(float away)
{
    return Mix(style::kPaper, style::kSun, away).WithAlpha((1 - away) * (1 - away) * (1 - away));
}

Colour SunGlow(float away)
{
    const float light = std::pow(1 - away, 3.0f);
    return Mix(style::kSun, style::kPaper, light).WithAlpha(0.55f * light);
}

// Lens flares: a disc, a ring, a soft spot and a hexagon, side by side.
Canvas LensFlares()
{
    constexpr float kMiddle = 64;
    Canvas canvas(512, 128);
    canvas.FillAll(Colour{0, 0, 0, 1});
    const auto at = [](int i) { return Vector2{kMiddle + 128 * static_cast<float>(i), kMiddle}; };
    canvas.Fill(Circle(at(0), 54),
                RadialGradient(at(0), 54, style::kPeach.WithAlpha(0.05f), style::kPeach.WithAlpha(0.14f)));
    canvas.Fill(Ring(at(1), 56, 46), style::kLagoon, 0.2f);
    canvas.Fill(Circle(at(2), 56),
                RadialGradient(at(2), 56, style::kSun.WithAlpha(0.35f), style::kSun.WithAlpha(0)));
    canvas.Fill(Star(at(3), 6, 56, 48.5f), style::kSignal, 0.22f);
    return canvas;
}

// The flares in order, starting at the sun.
std::string FlareScript()
{
    const struct
    {
        int picture;
        float size, sharpness, location, angleScale;
    } flares[] = {{2, 7, 3, -0.4f, 2},      {0, 2, 3, 0.25f, 1},   {1, 4, 2.5f, 0.5f, 2},
                  {3, 2.6f, 3, 0.8f, 1.5f}, {0, 5, 2.5f, 1.2f, 2}, {0, 9, 2, 1.7f, 3}};
    std::string script =
        "GlowMap = \"evening_glow.tga\"\nFlareMap = \"evening_flare.tga\"\nGlowSize = 22\nFlares = {\n";
    for (const auto& flare : flares)
        script +=
            FormatText("  { UVTopLeft = { %g, 0 }, UVBottomRight = { %g, 1 }, Size = %g, Sharpness = %g, "
                       "Location = %g, AngleScale = %g, AngleRotation = 0 },\n",
                       flare.picture * 0.25, flare.picture * 0.25 + 0.25, flare.size, flare.sharpness,
                       flare.location, flare.angleScale);
    return script + "}\n";
}
} // namespace

void MakeFiles(DataSet& files)
{
    files.Add("data/global/filters/ramp.tga", Grey(256, 1, [](float x, float) { return x; }));
    // Blurs the edges of the screen at speed and keeps the middle sharp.
    files.Add("data/global/filters/radialblur.tga",
              Grey(128, 128,
                   [](float x, float y) { return Smooth(0.18f, 0.68f, std::hypot(x - 0.5f, y - 0.5f)); }));
    files.Add("data/global/water/water_normal.tga", ToTga(Waves()));
    files.Add("data/global/flares/Track_Flares.tga", ToTga(Glow(128, LampGlow)));
    files.Add("data/global/flares/evening_glow.tga", ToTga(Glow(256, SunGlow)));
    files.Add("data/global/flares/evening_flare.tga", ToTga(LensFlares()));
    files.Add("data/global/flares/evening.ked", ToBytes(FlareScript()));
}
