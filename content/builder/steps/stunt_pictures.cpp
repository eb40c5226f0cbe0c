// A loading screen for each stunt: a driver on the way to the target. There are no words, so that they suit
// every language, and flat colours, which compress better. The menus also use them as backgrounds.
#include "art/poster.h"
#include "art/style.h"
#include "builder/data_set.h"
#include "shapes/stall_pictures.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <numbers>
#include <thread>

namespace
{
constexpr float kTurn = 2 * std::numbers::pi_v<float>;
constexpr Vector2 kGoal{452, 236}; // the middle of the target, which is about 200 units high
constexpr Colour kBlue = Hex(0x2f6fd0), kWhite = Hex(0xfffaf0),
                 kWood = Mix(style::kEarth, style::kPeach, 0.35f);

// With a dark outline.
void Draw(Canvas& canvas, const Path& path, const Paint& paint, float line = 5)
{
    canvas.Fill(path.Outlined(line * 2), style::kInk);
    canvas.Fill(path, paint);
}

void DrawRings(Canvas& canvas, Vector2 middle, Vector2 radius, std::initializer_list<Colour> colours)
{
    float share = 1;
    for (const Colour& colour : colours)
    {
        const Path ring = Ellipse(middle, radius.x * share, radius.y * share);
        share == 1 ? Draw(canvas, ring, colour) : canvas.Fill(ring, colour);
        share -= 1 / static_cast<float>(colours.size());
    }
}

void Curling(Canvas& canvas)
{
    DrawRings(canvas, {452, 330}, {166, 62}, {kBlue, kWhite, style::kSignal, kWhite});
    const Colour granite = Mix(style::kSteel, style::kInk, 0.25f);
    Draw(canvas, RoundedRectangle(392, 262, 120, 56, 27), granite);
    Draw(canvas, RoundedRectangle(412, 248, 80, 20, 9), style::kSignal);
    Draw(canvas, Polygon({{436, 250}, {436, 222}, {490, 222}, {490, 234}, {450, 234}, {450, 250}}),
         style::kSignal);
}

void Bullseye(Canvas& canvas)
{
    DrawRings(canvas, kGoal, {100, 100}, {kWhite, style::kSignal, kWhite, style::kSignal, style::kSun});
}

void HighJump(Canvas& canvas)
{
    for (const float x : {388.0f, 516.0f})
    {
        Draw(canvas, Rectangle(x, 60, 16, 350), kWhite);
        for (float y = 60; y < 400; y += 70)
            canvas.Fill(Rectangle(x, y, 16, 35), style::kSignal);
    }
    Draw(canvas, Rectangle(388, 150, 144, 9), style::kSun);
    for (const auto& [x, y, size] :
         {Vector3{392, 74, 26}, {420, 62, 32}, {500, 70, 28}, {530, 82, 22}, {458, 80, 20}})
        canvas.Fill(Circle({x, y}, size), kWhite);
}

void StoneSkipping(Canvas& canvas)
{
    canvas.Fill(Rectangle(250, 340, 400, 110), Mix(style::kLagoon, kBlue, 0.4f));
    for (int i = 0; i < 4; ++i)
    {
        const float x = 330 + 84 * static_cast<float>(i), size = 46 - 8 * static_cast<float>(i);
        for (const float ring : {1.0f, 0.6f})
            canvas.Stroke(Ellipse({x, 352}, size * ring, size * ring * 0.26f), 4, kWhite);
        canvas.StrokeOpen(Path().MoveTo({x, 348}).CurveTo({x + 20, 300 + 12 * static_cast<float>(i)},
                                                          {x + 64, 300 + 12 * static_cast<float>(i)},
                                                          {x + 84, 348}),
                          3, kWhite, 0.8f);
    }
}

void RingOfFire(Canvas& canvas)
{
    constexpr int kFlames = 30;
    for (const auto& [size, colour] :
         {std::pair{1.0f, style::kSignal}, {0.66f, style::kSun}, {0.34f, style::kPaper}})
        for (int i = 0; i < kFlames; ++i)
        {
            const float angle = kTurn * static_cast<float>(i) / kFlames;
            const Vector2 foot{kGoal.x + 64 * std::cos(angle), kGoal.y + 96 * std::sin(angle)};
            const float high = (32 + 4 * static_cast<float>(i * 7 % 5)) * size, wide = 12 * size;
            canvas.Fill(SmoothPolygon({{foot.x - wide, foot.y},
                                       {foot.x, foot.y - high},
                                       {foot.x + wide, foot.y},
                                       {foot.x, foot.y + wide}}),
                        colour);
        }
    canvas.Fill(Ellipse(kGoal, 64, 96).Outlined(10), style::kInk);
}

void Darts(Canvas& canvas)
{
    Draw(canvas, Circle(kGoal, 110), style::kInk);
    for (int i = 0; i < 20; ++i)
    {
        const float from = kTurn * (static_cast<float>(i) - 0.5f) / 20, to = from + kTurn / 20;
        const bool isDark = i % 2 == 0;
        canvas.Fill(RingSector(kGoal, 90, 8, from, to), isDark ? Hex(0x26232f) : style::kPaper);
        for (const auto& [outer, inner] : {Vector2{90, 78}, {56, 45}})
            canvas.Fill(RingSector(kGoal, outer, inner, from, to), isDark ? style::kSignal : Hex(0x2f8a4a));
    }
    canvas.Fill(Circle(kGoal, 13), Hex(0x2f8a4a));
    canvas.Fill(Circle(kGoal, 6), style::kSignal);
}

void Breakdown(Canvas& canvas)
{
    Draw(canvas, Polygon({{330, 372}, {640, 372}, {640, 396}, {330, 396}}), Hex(0x33313b));
    for (float x = 344; x < 640; x += 42)
        Draw(canvas, Circle({x, 398}, 13), style::kSteel, 3);
    for (const float x : {440.0f, 530.0f, 610.0f})
    {
        Draw(canvas, Polygon({{x, 250}, {x + 30, 226}, {x + 30, 348}, {x, 372}}),
             Mix(style::kLagoon, style::kPaper, 0.6f));
        canvas.Fill(Polygon({{x + 4, 300}, {x + 26, 252}, {x + 26, 272}, {x + 4, 320}}), kWhite);
    }
    for (int i = 0; i < 12; ++i) // what is left of the first pane
    {
        const float angle = kTurn * static_cast<float>(i) / 12,
                    away = 34 + 13 * static_cast<float>(i * 5 % 4);
        const Vector2 at{372 + away * std::cos(angle), 286 + away * std::sin(angle)};
        Draw(canvas, Polygon({{at.x - 8, at.y + 5}, {at.x + 3, at.y - 10}, {at.x + 9, at.y + 6}}),
             Mix(style::kLagoon, style::kPaper, 0.6f), 2);
    }
}

void RoyalFlush(Canvas& canvas)
{
    constexpr const char* kLetters[] = {"10", "J", "Q", "K", "A"};
    for (int i = 0; i < 5; ++i)
    {
        const float turn = 0.26f * static_cast<float>(i - 2);
        const Vector2 foot{452, 390};
        const auto place = [&](const Path& path) { return path.Moved(452, 200).Turned(turn, foot); };
        Draw(canvas, place(RoundedRectangle(-42, -64, 84, 128, 9)), kWhite, 3);
        canvas.Fill(place(HeadlineFace().Centred(kLetters[i], 34, -20, -22)), style::kSignal);
        canvas.Fill(place(Polygon({{0, -26}, {22, 6}, {0, 38}, {-22, 6}})), style::kSignal);
    }
}

void SkiJump(Canvas& canvas)
{
    Draw(canvas,
         Path()
             .MoveTo({196, 450})
             .LineTo({216, 280})
             .CurveTo({330, 290}, {400, 430}, {660, 430})
             .LineTo({660, 450}),
         kWhite);
    for (int i = 0; i < 4; ++i)
    {
        const float x = 392 + 66 * static_cast<float>(i),
                    y = 392 - 6 * static_cast<float>(i) + 10 * static_cast<float>(i);
        canvas.StrokeOpen(Path().MoveTo({x, y + 30}).LineTo({x, y - 22}), 4, style::kInk);
        canvas.Fill(Polygon({{x, y - 22}, {x + 28, y - 12}, {x, y - 2}}), i == 2 ? style::kSignal : kBlue);
    }
}

void FieldGoal(Canvas& canvas)
{
    const Path goal = Path().MoveTo({380, 90}).LineTo({380, 280}).LineTo({524, 280}).LineTo({524, 90});
    const Path foot = Path().MoveTo({452, 280}).LineTo({452, 420});
    for (const auto& [width, colour] : {std::pair{22.0f, style::kInk}, {13.0f, style::kSun}})
    {
        canvas.StrokeOpen(foot, width, colour);
        canvas.StrokeOpen(goal, width, colour);
    }
    for (const float x : {380.0f, 524.0f})
        canvas.Fill(Polygon({{x, 76}, {x + 34, 86}, {x, 98}}), style::kSignal);
}

void Bowling(Canvas& canvas)
{
    canvas.Fill(Polygon({{180, 440}, {640, 440}, {640, 360}, {380, 360}}), kWood);
    const Path pin = SmoothPolygon({{0, -78},
                                    {14, -66},
                                    {13, -48},
                                    {9, -34},
                                    {20, -6},
                                    {22, 16},
                                    {14, 44},
                                    {0, 47},
                                    {-14, 44},
                                    {-22, 16},
                                    {-20, -6},
                                    {-9, -34},
                                    {-13, -48},
                                    {-14, -66}});
    for (const auto& [x, y, turn] : {Vector3{404, 302, -0.1f},
                                     {500, 302, 0.12f},
                                     {560, 270, 0.9f},
                                     {452, 318, 0.04f},
                                     {366, 262, -0.8f}})
    {
        Draw(canvas, pin.Turned(turn).Moved(x, y), kWhite, 4);
        canvas.Fill(Rectangle(-9, -38, 18, 6).Turned(turn).Moved(x, y), style::kSignal);
    }
}

void Basketball(Canvas& canvas)
{
    Draw(canvas, Rectangle(520, 60, 12, 340), style::kSteel);
    Draw(canvas, Polygon({{500, 110}, {524, 96}, {524, 232}, {500, 218}}), kWhite);
    for (int i = 0; i <= 8; ++i)
    {
        const float x = 372 + 16 * static_cast<float>(i);
        canvas.StrokeOpen(Path().MoveTo({x, 222}).LineTo({404 + 8 * static_cast<float>(i), 300}), 3, kWhite);
        canvas.StrokeOpen(Path()
                              .MoveTo({372 + 16 * static_cast<float>(8 - i), 222})
                              .LineTo({412 + 6 * static_cast<float>(i), 300}),
                          2, kWhite);
    }
    canvas.Stroke(Ellipse({436, 220}, 66, 18), 15, style::kInk);
    canvas.Stroke(Ellipse({436, 220}, 66, 18), 8, Hex(0xf08a2c));
}

void Baseball(Canvas& canvas)
{
    const Path bat = SmoothPolygon({{-130, 0},
                                    {-126, -10},
                                    {-40, -13},
                                    {60, -30},
                                    {120, -30},
                                    {136, 0},
                                    {120, 30},
                                    {60, 30},
                                    {-40, 13},
                                    {-126, 10}})
                         .Turned(-1.1f)
                         .Moved(474, 236);
    Draw(canvas, bat, kWood);
    poster::Impact(canvas, {440, 206}, 44, 77);
}

void Soccer(Canvas& canvas)
{
    for (int i = 0; i <= 12; ++i)
    {
        const float x = 330 + 20 * static_cast<float>(i);
        canvas.StrokeOpen(Path().MoveTo({x, 170}).LineTo({x, 390}), 2, kWhite, 0.7f);
        if (i <= 11)
            canvas.StrokeOpen(Path()
                                  .MoveTo({330, 170 + 20 * static_cast<float>(i)})
                                  .LineTo({570, 170 + 20 * static_cast<float>(i)}),
                              2, kWhite, 0.7f);
    }
    const Path frame = Path().MoveTo({330, 396}).LineTo({330, 166}).LineTo({570, 166}).LineTo({570, 396});
    canvas.StrokeOpen(frame, 20, style::kInk);
    canvas.StrokeOpen(frame, 12, kWhite);
    Draw(canvas, RoundedRectangle(462, 300, 50, 72, 12), style::kSun, 4); // the keeper
    Draw(canvas, Circle({487, 278}, 22), style::kPeach, 4);
    for (const float side : {-1.0f, 1.0f})
    {
        Draw(canvas,
             Polygon({{487 + side * 26, 306},
                      {487 + side * 58, 262},
                      {487 + side * 66, 270},
                      {487 + side * 28, 326}}),
             style::kSun, 4);
        Draw(canvas, Circle({487 + side * 64, 258}, 13), kWhite, 4);
    }
}

constexpr void (*kGoals[])(Canvas&) = {Curling, Bullseye,   HighJump,   StoneSkipping, RingOfFire,
                                       Darts,   Breakdown,  RoyalFlush, SkiJump,       FieldGoal,
                                       Bowling, Basketball, Baseball,   Soccer};

void DrawStunt(Canvas& canvas, size_t game)
{
    const float left = canvas.Left();
    const Colour stall = kStallSigns[game].back, sky = Mix(style::kLagoon, kBlue, 0.4f),
                 ink = Mix(stall, style::kInk, 0.2f);
    canvas.FillAll(
        [&](float x, float y)
        {
            constexpr float kBand = 70, kFarthest = 460;
            const float band = std::floor(std::hypot(x - kGoal.x, y - kGoal.y) / kBand) * kBand / kFarthest;
            return Mix(Mix(style::kPaper, style::kSun, 0.25f), Mix(sky, ink, 0.35f), std::min(band, 1.0f));
        });
    poster::Rays(canvas, kGoal, 24, 900, stall.WithAlpha(0.3f));
    poster::Ridge(canvas, 372, 12, 26, style::kPine, 61);
    canvas.Fill(Rectangle(left, 396, canvas.UnitsWide(), 84), Mix(style::kPine, Hex(0x4fae46), 0.45f));
    canvas.Fill(Polygon({{left, 404}, {196, 404}, {186, 450}, {left, 450}}),
                Mix(style::kInk, style::kSteel, 0.4f));
    canvas.Fill(Rectangle(left, 404, 196 - left, 6), style::kSignal);
    kGoals[game](canvas);

    poster::DustCloud(canvas, {38, 408}, 54, style::kPeach, 62);
    poster::Car(canvas, {120, 408}, 116, -0.03f, {style::kDrivers[0], "2"});
    for (int i = 0; i < 8; ++i)
    {
        const float way = static_cast<float>(i) / 8;
        canvas.Fill(Circle({132 + 90 * way, 356 - 190 * way + 62 * way * way}, 3.5f), style::kInk);
    }
    poster::FlyingDriver(canvas, {282, 204}, 150, -0.28f, style::kSun);
}

Canvas LoadingPicture(size_t game, bool isWide)
{
    // Smaller than other loading screens, as there are many.
    Canvas canvas = isWide ? poster::WideLoadingSheet() : Canvas(960, 720, 1.5f);
    DrawStunt(canvas, game);
    poster::LoadingFrame(canvas);
    return canvas;
}

// The target is on the right, clear of the menu's rows.
Canvas MenuPicture(size_t game, bool isWide)
{
    constexpr float kScale = 540 / 480.0f;
    Canvas canvas = isWide ? Canvas(960, 540, kScale, {960 / kScale - 640, 0}) : Canvas(720, 540, kScale);
    DrawStunt(canvas, game);
    poster::ShadeForRows(canvas);
    return canvas;
}
} // namespace

void MakeFiles(DataSet& files)
{
    struct Pictures
    {
        Bytes loading, wideLoading, menu, wideMenu;
    };
    std::array<Pictures, std::size(kGoals)> pictures;
    {
        std::vector<std::jthread> threads;
        for (size_t i = 0; i < pictures.size(); ++i)
            threads.emplace_back(
                [&pictures, i]
                {
                    pictures[i] = {ToTga(LoadingPicture(i, false)), ToTga(LoadingPicture(i, true)),
                                   ToTga(MenuPicture(i, false)), ToTga(MenuPicture(i, true))};
                });
    }
    for (size_t i = 0; i < pictures.size(); ++i)
    {
        const std::string name = "stunt_" + std::to_string(i + 1);
        files.Add("data/menu/loading/" + name + ".tga", std::move(pictures[i].loading));
        files.Add("data/menu/loading/" + name + "_wide.tga", std::move(pictures[i].wideLoading));
        files.Add("data/menu/backgrounds/" + name + ".tga", std::move(pictures[i].menu));
        files.Add("data/menu/backgrounds/" + name + "_wide.tga", std::move(pictures[i].wideMenu));
    }
}
