// Artwork for the launcher: its banner, the program's icon and the fonts.
#include "art/poster.h"
#include "art/style.h"
#include "builder/build_files.h"
#include "builder/data_set.h"

namespace
{
// As wide as the screen's 640 units.
Canvas Banner()
{
    constexpr float kHeight = 128, kScale = 3;
    Canvas canvas(640 * kScale, kHeight * kScale, kScale);
    const Vector2 sun{500, 104};
    canvas.FillAll(RadialGradient(sun, 470, style::kPeach, style::kLagoon));
    poster::Rays(canvas, sun, 26, 900, RadialGradient(sun, 480, style::kPaper, style::kPaper.WithAlpha(0.0f)),
                 0.05f);
    canvas.Fill(Circle(sun, 62), Halftone(style::kSun, style::kSignal, 5,
                                          [&](float, float y) { return (y - sun.y + 62) / 96; }));
    poster::Ridge(canvas, 88, 20, 0, Mix(style::kPine, style::kPeach, 0.45f), 5);
    poster::Ridge(canvas, 102, 8, 20, Mix(style::kPine, style::kPeach, 0.1f), 14);
    poster::Ridge(canvas, 116, 2, 0, style::kEarth, 12);

    poster::DustCloud(canvas, {352, 118}, 74, style::kPeach, 3);
    poster::Car(canvas, {432, 90}, 96, -0.3f, {style::kSignal, "2"});
    poster::FlyingDriver(canvas, {558, 38}, 66, -0.2f, style::kSun);
    poster::Headline(canvas, "RALLION 2", 62, 178, 90,
                     LinearGradient({0, 28}, style::kPaper, {0, 90}, style::kSun), 6);
    poster::Checkers(canvas, 0, kHeight - 8, 640, 80, 1, style::kInk, style::kPaper);
    return canvas;
}

Canvas Icon()
{
    Canvas canvas(64, 64, 1);
    canvas.Fill(Circle({32, 32}, 31), style::kInk);
    canvas.Fill(Circle({32, 32}, 27), style::kSignal);
    poster::Headline(canvas, "2", 34, 31, 49, style::kPaper, 2);
    return canvas;
}
} // namespace

void MakeFiles(DataSet& files)
{
    files.Add("data/launcher/banner.tga", ToTga(Banner()));
    files.Add("data/launcher/icon.tga", ToTga(Icon()));
    files.Add("data/launcher/text.ttf", ReadWholeFile(style::kTextFace));
    files.Add("data/launcher/title.ttf", ReadWholeFile(style::kHeadlineFace));
}
