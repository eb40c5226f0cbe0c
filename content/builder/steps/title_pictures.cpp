// The full-screen images at the program's start and end, in each language, for narrow and wide screens.
#include "art/noise.h"
#include "art/poster.h"
#include "art/style.h"
#include "builder/data_set.h"

#include <cmath>
#include <string>

namespace
{
constexpr float kRoad = 432.0f;

void Road(Canvas& canvas)
{
    canvas.Fill(Rectangle(canvas.Left(), kRoad, canvas.Right() - canvas.Left(), 48), style::kInk);
    poster::CheckeredLine(canvas, kRoad, 8, 2, style::kInk, style::kPaper);
}

void StartPicture(Canvas& canvas, const std::string& notice)
{
    const Vector2 sun{430, 300};
    canvas.FillAll(RadialGradient(sun, 520, style::kPeach, style::kLagoon));
    poster::Rays(canvas, sun, 22, 900, RadialGradient(sun, 560, style::kPaper, style::kPaper.WithAlpha(0.0f)),
                 0.07f);
    canvas.Fill(Circle(sun, 128), Halftone(style::kSun, style::kSignal, 7,
                                           [&](float, float y) { return (y - sun.y + 128) / 200; }));
    poster::Ridge(canvas, 352, 26, 0, Mix(style::kPine, style::kPeach, 0.45f), 5);
    poster::Ridge(canvas, 376, 18, 26, Mix(style::kPine, style::kPeach, 0.15f), 9);
    poster::Ridge(canvas, 424, 6, 0, style::kEarth, 12);

    // The ramp, and a car in the air.
    Path posts;
    for (const float x : {60.0f, 104.0f, 148.0f, 184.0f})
        posts.Add(Rectangle(x, 432 - x * 0.47f, 7, 10 + x * 0.47f));
    canvas.Fill(posts, style::kInk);
    canvas.StrokeOpen(Polygon({{64, 436}, {108, 384}, {152, 436}, {187, 348}}), 4, style::kInk);
    canvas.Fill(Polygon({{-10, 432}, {190, 338}, {196, 346}, {-10, 446}}), style::kInk);
    canvas.Fill(Polygon({{-10, 434}, {189, 341}, {191, 345}, {-10, 440}}), style::kPaper);
    poster::DustCloud(canvas, {62, 444}, 190, style::kPeach, 3);
    poster::Car(canvas, {292, 318}, 190, -0.34f, {style::kSignal, "2"});
    for (int i = 0; i < 7; ++i)
    {
        const float t = static_cast<float>(i) / 7;
        canvas.Fill(Circle({366 + 78 * t, 236 - 62 * t + 20 * t * t}, 2.6f), style::kInk);
    }
    poster::FlyingDriver(canvas, {520, 204}, 118, -0.22f, style::kSun);

    poster::Headline(canvas, "RALLION 2", 112, 312, 138,
                     LinearGradient({0, 30}, style::kPaper, {0, 138}, style::kSun), 8);
    Road(canvas);
    const Typeface text(style::kTextFace);
    canvas.Fill(text.Centred(notice, 8, 320, 467), style::kPaper);
}

void ExitPicture(Canvas& canvas, const std::string& goodbye, float height)
{
    const Vector2 moon{520, 172};
    const Colour night = Mix(style::kInk, style::kLagoon, 0.25f);
    canvas.FillAll(LinearGradient({0, 0}, style::kInk, {0, 380}, Mix(night, style::kSignal, 0.55f)));
    for (int i = 0; i < 90; ++i)
        canvas.Fill(Star({std::lerp(canvas.Left(), canvas.Right(), RandomAt(i, 0)), RandomAt(i, 1) * 260}, 4,
                         1.2f + 2.2f * RandomAt(i, 2), 0.6f),
                    style::kPaper, 0.8f);
    canvas.Fill(Crescent(moon, 44, 26).Turned(-0.45f, moon), style::kPaper);
    poster::Ridge(canvas, 318, 30, 0, Mix(style::kPine, style::kSignal, 0.25f), 21);
    poster::Ridge(canvas, 350, 16, 34, Mix(style::kPine, style::kInk, 0.45f), 22);
    poster::Ridge(canvas, 404, 3, 0, Mix(style::kEarth, style::kInk, 0.6f), 23);

    // The way home: a wreck on a tow truck's hook, in its lights.
    canvas.Fill(
        Polygon({{436, 386}, {640, 352}, {640, 428}, {436, 398}}),
        LinearGradient({436, 0}, style::kSun.WithAlpha(0.75f), {640, 0}, style::kSun.WithAlpha(0.0f)));
    poster::Car(canvas, {180, 404}, 170, -0.3f, {style::kSignal, "2", true});
    poster::TowTruck(canvas, {352, 424}, 178, style::kLagoon);
    poster::Headline(canvas, goodbye, height, 314, 92,
                     LinearGradient({0, 36}, style::kPaper, {0, 92}, style::kSun), 5);
    Road(canvas);
}
} // namespace

void MakeFiles(DataSet& files)
{
    const auto add = [&](const std::string& name, const auto& draw, const auto&... words)
    {
        for (const bool isWide : {false, true})
        {
            Canvas canvas = isWide ? poster::WideLoadingSheet() : poster::Sheet();
            draw(canvas, words...);
            poster::Print(canvas);
            files.Add("data/menu/" + name + (isWide ? "_wide.tga" : ".tga"), ToTga(canvas));
        }
    };
    add("copyright", StartPicture,
        "Every driver, car and town in this game is made up. Please stay in yours.");
    add("demo_exit", ExitPicture, "SEE YOU AT THE TRACK", 56.0f);
    // Language 1 is German.
    add("copyright1", StartPicture,
        "Jeder Fahrer, jedes Auto und jeder Ort hier ist erfunden. Bleib bitte in deinem.");
    add("demo_exit1", ExitPicture, "BIS BALD AUF DER PISTE", 53.0f);
}
