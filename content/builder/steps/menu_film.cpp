// The film behind the first menu: hills passing by in the evening. It loops seamlessly.
#include "art/noise.h"
#include "art/poster.h"
#include "art/style.h"
#include "builder/data_set.h"
#include "builder/film_maker.h"

#include <cmath>
#include <numbers>

namespace
{
constexpr int kFramesPerSecond = 25;
constexpr int kFrames = 12 * kFramesPerSecond;
constexpr float kTurn = 2 * std::numbers::pi_v<float>;

// Scrolling hills that repeat: their noise has a whole number of bumps.
struct Hills
{
    float crest, roughness, pines;
    int bumps;       // in one loop
    float bumpWidth; // in units: a loop is bumps x bumpWidth long
    uint32_t seed;

    float HeightAt(float x) const
    {
        return crest - (Clouds(x / bumpWidth, 0.5f, 3, bumps, seed) - 0.5f) * 2 * roughness;
    }
};

void DrawHills(Canvas& canvas, const Hills& hills, float part, const Paint& paint)
{
    const float round = hills.bumps * hills.bumpWidth, left = part * round;
    const float end = canvas.Right() + 10;
    Path path;
    path.MoveTo({canvas.Left() - 10, 490});
    for (float x = canvas.Left() - 10; x <= end + 4; x += 4)
        path.LineTo({x, hills.HeightAt(x + left)});
    path.LineTo({end, 490});

    const int trees = static_cast<int>(round / (hills.pines * 0.34f + 1));
    for (int i = 0; hills.pines > 0 && i < trees; ++i)
    {
        const float place = round * static_cast<float>(i) / static_cast<float>(trees);
        const float x = canvas.Left() - 40 + std::fmod(place - left - canvas.Left() + round + 40, round);
        if (x > end + 30 || Noise(place / hills.bumpWidth * 3, 3.5f, hills.bumps * 3, hills.seed) < 0.45f)
            continue;
        const float height = hills.pines * (0.6f + 0.7f * RandomAt(i, 1, hills.seed));
        const float foot = hills.HeightAt(place) + 3;
        for (int tier = 0; tier < 3; ++tier)
        {
            const float top = foot - height * (1.0f - 0.24f * tier), half = height * (0.11f + 0.048f * tier);
            path.MoveTo({x, top})
                .LineTo({x + half, top + height * 0.53f})
                .LineTo({x - half, top + height * 0.53f});
        }
    }
    canvas.Fill(path, paint);
}

void DrawFrame(Canvas& canvas, int frame)
{
    const float part = static_cast<float>(frame) / kFrames;
    const Vector2 sun{canvas.Left() + 0.75f * canvas.UnitsWide(), 204};
    canvas.FillAll(RadialGradient(sun, 700, style::kPeach, style::kLagoon));
    poster::Rays(canvas, sun, 22, 1100,
                 RadialGradient(sun, 840, style::kPaper, style::kPaper.WithAlpha(0.0f)), kTurn / 22 * part);
    canvas.Fill(Circle(sun, 118), LinearGradient({0, 86}, style::kSignal, {0, 250}, style::kSun));

    DrawHills(canvas, {300, 24, 0, 5, 170, 5}, part, Mix(style::kPine, style::kPeach, 0.45f));
    DrawHills(canvas, {330, 16, 44, 8, 170, 9}, part, Mix(style::kPine, style::kPeach, 0.1f));
    // The headline is on the dark ground.
    DrawHills(canvas, {392, 4, 0, 16, 110, 12}, part,
              LinearGradient({0, 384}, Mix(style::kEarth, style::kInk, 0.4f), {0, 430},
                             Mix(style::kInk, style::kEarth, 0.12f)));
}
} // namespace

void MakeFiles(DataSet& files)
{
    const auto add = [&](const char* name, FilmShape shape)
    { files.Add(name, WriteAvi(MakeFilm(kFrames, kFramesPerSecond, DrawFrame, 1, shape)), Packing::Stored); };
    add("data/video/menu_background.avi", FilmShape::Usual);
    add("data/video/menu_background_wide.avi", FilmShape::Wide);
}
