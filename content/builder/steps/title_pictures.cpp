// The pictures that fill the whole screen at the program's start and end.
#include "art/poster.h"
#include "art/style.h"
#include "builder/data_set.h"
#include "writers/tga_writer.h"

namespace
{
Bytes ToTga(const Canvas& canvas)
{
    return WriteTga(canvas.Width(), canvas.Height(), canvas.ToArgb());
}

Canvas StartPicture()
{
    Canvas canvas = poster::Sheet();
    const Vector2 sun{430, 300};
    canvas.FillAll(RadialGradient(sun, 520, style::kPeach, style::kLagoon));
    poster::Rays(canvas, sun, 22, 900, RadialGradient(sun, 560, style::kPaper, style::kPaper.WithAlpha(0.0f)), 0.07f);
    canvas.Fill(Circle(sun, 128), Halftone(style::kSun, style::kSignal, 7, [&](float, float y) {
                    return (y - sun.y + 128) / 200;
                }));
    poster::Ridge(canvas, 352, 26, 0, Mix(style::kPine, style::kPeach, 0.45f), 5);
    poster::Ridge(canvas, 376, 18, 26, Mix(style::kPine, style::kPeach, 0.15f), 9);
    poster::Ridge(canvas, 424, 6, 0, style::kEarth, 12);

    // The ramp, and what came off it.
    canvas.Fill(Polygon({{-10, 440}, {178, 352}, {186, 356}, {190, 440}}), style::kInk);
    canvas.Fill(Polygon({{-10, 432}, {176, 345}, {188, 350}, {-10, 443}}), style::kPaper);
    poster::DustCloud(canvas, {120, 438}, 210, style::kPeach, 3);
    poster::Car(canvas, {282, 322}, 190, -0.34f, {style::kSignal, "2"});
    poster::FlyingDriver(canvas, {492, 176}, 120, -0.22f, style::kSun);
    for (int i = 0; i < 7; ++i)
    {
        const float t = static_cast<float>(i) / 7;
        canvas.Fill(Circle({356 + 76 * t, 240 - 62 * t + 20 * t * t}, 2.6f), style::kInk);
    }

    poster::Headline(canvas, "RALLION 2", 78, 300, 112, LinearGradient({0, 34}, style::kPaper, {0, 112}, style::kSun), 7);
    canvas.Fill(Rectangle(0, 440, 640, 40), style::kInk);
    poster::Checkers(canvas, 0, 432, 640, 80, 2, style::kInk, style::kPaper);
    const Typeface text(style::kTextFace);
    canvas.Fill(text.Centred("Every driver, car and town in this game is made up. Please stay in yours.", 8, 320, 467),
                style::kPaper);
    poster::Print(canvas);
    return canvas;
}
} // namespace

void MakeFiles(DataSet& files)
{
    files.Add("data/menu/copyright.tga", ToTga(StartPicture()));
}
