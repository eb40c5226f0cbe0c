// What moves behind the menus: an evening's drive that ends where it began, so that it can
// go on for ever.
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

// Hills that pass by and come again: noise with as many bumps as the loop has room for.
struct Hills
{
    float crest, roughness, pines;
    int bumps;       // in one round
    float bumpWidth; // so that a round is bumps x bumpWidth long
    uint32_t seed;

    float HeightAt(float x) const
    {
        return crest - (Clouds(x / bumpWidth, 0.5f, 3, bumps, seed) - 0.5f) * 2 * roughness;
    }
};

void DrawHills(Canvas& canvas, const Hills& hills, float part, const Paint& paint)
{
    const float round = hills.bumps * hills.bumpWidth, left = part * round;
    Path path;
    path.MoveTo({-10, 490});
    for (float x = -10; x <= 654; x += 4)
        path.LineTo({x, hills.HeightAt(x + left)});
    path.LineTo({650, 490});

    const int trees = static_cast<int>(round / (hills.pines * 0.34f + 1));
    for (int i = 0; hills.pines > 0 && i < trees; ++i)
    {
        const float place = round * static_cast<float>(i) / static_cast<float>(trees);
        const float x = std::fmod(place - left + round + 40, round) - 40;
        if (x > 680 || Noise(place / hills.bumpWidth * 3, 3.5f, hills.bumps * 3, hills.seed) < 0.45f)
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
    const Vector2 sun{452, 300};
    canvas.FillAll(RadialGradient(sun, 520, style::kPeach, style::kLagoon));
    poster::Rays(canvas, sun, 22, 900, RadialGradient(sun, 560, style::kPaper, style::kPaper.WithAlpha(0.0f)),
                 kTurn / 22 * part);
    canvas.Fill(Circle(sun, 118), LinearGradient({0, 190}, style::kSignal, {0, 400}, style::kSun));

    DrawHills(canvas, {346, 24, 0, 4, 170, 5}, part, Mix(style::kPine, style::kPeach, 0.45f));
    DrawHills(canvas, {378, 16, 30, 8, 170, 9}, part, Mix(style::kPine, style::kPeach, 0.12f));
    DrawHills(canvas, {428, 4, 0, 24, 110, 12}, part, style::kEarth);

    // The fence along the road gives the speed.
    constexpr int kPosts = 48;
    constexpr float kGap = 24 * 110.0f / kPosts;
    for (int i = -1; i < 14; ++i)
    {
        const float x = (i + 1 - std::fmod(part * kPosts, 1.0f)) * kGap;
        canvas.Fill(Rectangle(x, 408, 5, 26), style::kInk);
    }
    canvas.Fill(Rectangle(0, 413, 640, 3), style::kInk);

    const float bounce = 2.0f * std::sin(kTurn * 18 * part) + 1.2f * std::sin(kTurn * 31 * part);
    const int held = frame / 3; // like cut paper, the dust moves by steps
    for (int puff = 0; puff < 3; ++puff)
        poster::DustCloud(canvas, {106.0f - 52 * puff, 458}, 84 - 18.0f * puff, style::kPeach,
                          held % 4 * 3 + puff);
    poster::Car(canvas, {188, 462 + bounce}, 150, 0.012f * std::sin(kTurn * 18 * part + 1),
                {style::kSignal, "2"});

    // Menus stand in front of this.
    canvas.FillAll(style::kInk, 0.22f);
}
} // namespace

void MakeFiles(DataSet& files)
{
    files.Add("data/video/menu_background.avi", WriteAvi(MakeFilm(kFrames, kFramesPerSecond, DrawFrame)),
              Packing::Stored);
}
