// What stands behind the menus: calm enough to read on, with the left side free.
#include "art/noise.h"
#include "art/poster.h"
#include "art/style.h"
#include "builder/data_set.h"

#include <numbers>

namespace
{
constexpr float kPi = std::numbers::pi_v<float>;

// The rows of a menu stand on this.
void ShadeLeft(Canvas& canvas)
{
    canvas.Fill(Polygon({{-10, -10}, {300, -10}, {212, 490}, {-10, 490}}), style::kInk, 0.62f);
    canvas.Fill(Polygon({{300, -10}, {306, -10}, {218, 490}, {212, 490}}), style::kSun);
}

Canvas Title()
{
    Canvas canvas = poster::Sheet();
    const Vector2 sun{456, 236};
    canvas.FillAll(RadialGradient(sun, 560, style::kPeach, style::kLagoon));
    poster::Rays(canvas, sun, 22, 900, RadialGradient(sun, 600, style::kPaper, style::kPaper.WithAlpha(0)),
                 0.07f);
    canvas.Fill(Circle(sun, 118), Halftone(style::kSun, style::kSignal, 7,
                                           [&](float, float y) { return (y - sun.y + 118) / 190; }));
    poster::Ridge(canvas, 300, 26, 0, Mix(style::kPine, style::kPeach, 0.45f), 205);
    poster::Ridge(canvas, 330, 16, 44, Mix(style::kPine, style::kPeach, 0.1f), 206);
    poster::Ridge(canvas, 398, 5, 0, style::kEarth, 207);
    ShadeLeft(canvas);
    poster::DustCloud(canvas, {330, 448}, 130, style::kPeach, 208);
    poster::Car(canvas, {466, 440}, 262, 0, {style::kSignal, "2"});
    return canvas;
}

// The car stands in front of this, so its middle is a bare floor.
Canvas Garage()
{
    Canvas canvas = poster::Sheet();
    const Colour wall = Mix(style::kPine, style::kLagoon, 0.35f);
    canvas.FillAll(LinearGradient({0, 0}, Mix(wall, style::kInk, 0.45f), {0, 330}, wall));
    for (int board = 0; board < 21; ++board)
        canvas.Fill(Rectangle(static_cast<float>(board) * 32, 0, 1.5f, 330), style::kInk, 0.35f);

    // The evening comes in through the door.
    canvas.Fill(Rectangle(384, 62, 212, 150), style::kInk);
    canvas.Fill(Rectangle(392, 70, 196, 134),
                LinearGradient({0, 70}, style::kLagoon, {0, 204}, style::kPeach));
    canvas.Fill(Circle({520, 180}, 24), style::kSun);
    canvas.Fill(Polygon({{392, 204}, {392, 178}, {440, 166}, {500, 184}, {588, 170}, {588, 204}}),
                style::kPine);
    for (const float x : {454.0f, 520.0f})
        canvas.Fill(Rectangle(x, 70, 6, 134), style::kInk);
    canvas.Fill(Rectangle(392, 134, 196, 6), style::kInk);

    // Tools on their board, each with its outline on the wood.
    canvas.Fill(RoundedRectangle(30, 70, 300, 118, 4), style::kEarth);
    canvas.Stroke(RoundedRectangle(30, 70, 300, 118, 4), 4, style::kInk);
    for (int i = 0; i < 6; ++i)
    {
        const float x = 62 + static_cast<float>(i) * 25, length = 84 - static_cast<float>(i) * 9;
        Path spanner = RoundedRectangle(x - 3, 92, 6, length - 14, 3);
        spanner.Add(RingSector({x, 90}, 9, 4, -kPi / 2 + 0.6f, 1.5f * kPi - 0.6f));
        spanner.Add(Ring({x, 86 + length - 6}, 7, 3));
        canvas.Stroke(spanner, 3, style::kInk);
        canvas.Fill(spanner, style::kSteel);
    }
    canvas.Fill(
        Polygon(
            {{232, 88}, {272, 88}, {272, 104}, {256, 104}, {256, 170}, {248, 170}, {248, 104}, {232, 104}}),
        style::kInk);
    canvas.Fill(Ring({300, 116}, 22, 15), style::kInk);
    canvas.Fill(Rectangle(281, 113, 38, 5), style::kInk);
    canvas.Fill(Rectangle(297.5f, 116, 5, 18), style::kInk);
    canvas.Fill(Circle({300, 116}, 6), style::kSignal);

    canvas.Fill(Rectangle(-1, 322, 642, 160),
                LinearGradient({0, 322}, Mix(style::kSteel, style::kInk, 0.5f), {0, 480},
                               Mix(style::kSteel, style::kInk, 0.25f)));
    canvas.Fill(Polygon({{392, 322}, {588, 322}, {660, 480}, {300, 480}}), style::kSun, 0.18f);
    canvas.Fill(Rectangle(-1, 318, 642, 6), style::kInk);
    poster::Checkers(canvas, 0, 470, 640, 64, 1, style::kInk, style::kPaper);
    for (int i = 0; i < 3; ++i)
    {
        const Vector2 tyre{44, 300 - static_cast<float>(i) * 22};
        canvas.Fill(RoundedRectangle(tyre.x - 34, tyre.y, 68, 21, 9), style::kInk);
        canvas.Fill(Rectangle(tyre.x - 34, tyre.y + 9, 68, 2.5f), style::kSteel, 0.5f);
    }
    return canvas;
}

// The country of the cups, as printed on the back of the programme.
Canvas Career()
{
    Canvas canvas = poster::Sheet();
    canvas.FillAll(Mix(style::kPaper, style::kPeach, 0.4f));
    canvas.FillAll(
        [](float x, float y)
        {
            const float land = Clouds(x / 150 + 4, y / 150 + 9, 4, 0, 221);
            const Colour colour = land < 0.42f ? style::kLagoon : land < 0.44f ? style::kPaper : style::kPine;
            const float step = land * 24 - std::floor(land * 24);
            return colour.WithAlpha(land < 0.44f   ? 0.55f
                                    : land > 0.56f ? 0.32f
                                                   : 0.14f + (step < 0.1f ? 0.1f : 0.0f));
        });
    for (int i = 0; i < 70; ++i)
    {
        const Vector2 foot{RandomAt(i, 0, 222) * 640, RandomAt(i, 1, 222) * 480};
        if (Clouds(foot.x / 150 + 4, foot.y / 150 + 9, 4, 0, 221) > 0.53f)
            for (const float tier : {0.0f, 5.0f})
                canvas.Fill(Polygon({{foot.x, foot.y - 18 + tier},
                                     {foot.x + 5, foot.y - 6 + tier},
                                     {foot.x - 5, foot.y - 6 + tier}}),
                            style::kPine);
    }
    const Vector2 places[] = {{596, 404}, {424, 344}, {390, 250}, {498, 214}, {566, 130}, {458, 84}};
    Path road;
    road.MoveTo(places[0]);
    for (size_t i = 1; i < std::size(places); ++i)
        road.CurveTo({places[i].x, places[i - 1].y}, places[i]);
    canvas.StrokeOpen(road, 7, style::kInk);
    canvas.StrokeOpen(road, 4, style::kPaper);
    for (const Vector2& place : places)
    {
        canvas.Fill(Ellipse({place.x, place.y}, 9, 4), style::kInk, 0.5f);
        Path pin = Circle({place.x, place.y - 26}, 12);
        pin.Add(
            Polygon({{place.x - 10.5f, place.y - 20}, {place.x + 10.5f, place.y - 20}, {place.x, place.y}}));
        canvas.Stroke(pin, 3.5f, style::kInk);
        canvas.Fill(pin, &place == std::end(places) - 1 ? style::kSun : style::kSignal);
        canvas.Fill(Circle({place.x, place.y - 26}, 4.5f), style::kPaper);
    }
    ShadeLeft(canvas);
    return canvas;
}

// Somebody is doing far more than they should.
Canvas Options()
{
    Canvas canvas = poster::Sheet();
    canvas.FillAll(LinearGradient({0, 0}, Mix(style::kInk, style::kLagoon, 0.2f), {0, 480}, style::kInk));
    const auto dial = [&](Vector2 middle, float radius, float needle, int marks)
    {
        canvas.Fill(Circle(middle, radius + 9), style::kSteel);
        canvas.Fill(Circle(middle, radius + 4), style::kInk);
        canvas.Fill(Circle(middle, radius), Mix(style::kInk, style::kPine, 0.35f));
        const float from = 0.8f * kPi, to = 2.2f * kPi;
        canvas.Fill(RingSector(middle, radius * 0.96f, radius * 0.88f, from + 0.78f * (to - from), to),
                    style::kSignal);
        const Typeface face(style::kHeadlineFace);
        for (int i = 0; i <= marks; ++i)
        {
            const float angle = from + (to - from) * static_cast<float>(i) / static_cast<float>(marks);
            const Vector2 out{std::cos(angle), std::sin(angle)};
            canvas.StrokeOpen(Polygon({{middle.x + out.x * radius * 0.94f, middle.y + out.y * radius * 0.94f},
                                       {middle.x + out.x * radius * 0.8f, middle.y + out.y * radius * 0.8f}}),
                              radius * 0.022f, style::kPaper);
            canvas.Fill(face.Centred(std::to_string(i), radius * 0.11f, middle.x + out.x * radius * 0.66f,
                                     middle.y + out.y * radius * 0.66f + radius * 0.055f),
                        style::kPaper);
        }
        const float angle = from + (to - from) * needle;
        const Vector2 tip{middle.x + std::cos(angle) * radius * 0.84f,
                          middle.y + std::sin(angle) * radius * 0.84f};
        const Vector2 side{-std::sin(angle) * radius * 0.035f, std::cos(angle) * radius * 0.035f};
        canvas.Fill(
            Polygon({{middle.x + side.x, middle.y + side.y}, tip, {middle.x - side.x, middle.y - side.y}}),
            style::kSun);
        canvas.Fill(Circle(middle, radius * 0.1f), style::kSteel);
    };
    dial({466, 236}, 176, 0.93f, 9);
    dial({286, 404}, 64, 0.1f, 4);
    dial({628, 420}, 64, 0.96f, 4);
    ShadeLeft(canvas);
    return canvas;
}

Canvas Awards()
{
    Canvas canvas = poster::Sheet();
    const Vector2 cup{452, 196};
    canvas.FillAll(RadialGradient(cup, 460, style::kSun, style::kSignal));
    poster::Rays(canvas, cup, 26, 900, style::kPaper.WithAlpha(0.22f), 0.1f);
    const struct
    {
        float left, height;
        const char* place;
        Colour colour;
    } steps[] = {{292, 92, "2", style::kSteel}, {400, 146, "1", style::kSun}, {508, 64, "3", style::kEarth}};
    const Typeface face(style::kHeadlineFace);
    for (const auto& step : steps)
    {
        const Path block = Rectangle(step.left, 446 - step.height, 106, step.height + 40);
        canvas.Stroke(block, 5, style::kInk);
        canvas.Fill(block, style::kPaper);
        canvas.Fill(Rectangle(step.left, 446 - step.height, 106, 12), step.colour);
        canvas.Fill(face.Centred(step.place, 36, step.left + 53, 504 - step.height), style::kInk);
    }

    Path bowl;
    bowl.MoveTo({408, 120}).LineTo({498, 120}).CurveTo({498, 190}, {476, 214}, {460, 222}).LineTo({460, 256});
    bowl.LineTo({484, 270}).LineTo({484, 298}).LineTo({422, 298}).LineTo({422, 270}).LineTo({446, 256});
    bowl.LineTo({446, 222}).CurveTo({430, 214}, {408, 190}, {408, 120});
    for (const float side : {-1.0f, 1.0f})
    {
        const Vector2 ear{453 + side * 48, 152};
        canvas.Fill(Ring(ear, 25, 12), style::kInk);
        canvas.Fill(Ring(ear, 22, 15), style::kSun);
    }
    canvas.Stroke(bowl, 6, style::kInk);
    canvas.Fill(bowl, LinearGradient({408, 0}, style::kPaper, {498, 0}, style::kSun));
    canvas.Fill(Star({453, 162}, 5, 24, 10), style::kSignal);

    for (int i = 0; i < 130; ++i)
    {
        const Vector2 place{RandomAt(i, 0, 231) * 640, RandomAt(i, 1, 231) * 430};
        canvas.Fill(Rectangle(-3.5f, -2, 7, 4).Turned(RandomAt(i, 2, 231) * 6).Moved(place.x, place.y),
                    style::kDrivers[static_cast<size_t>(i) % style::kDrivers.size()]);
    }
    ShadeLeft(canvas);
    return canvas;
}
} // namespace

void MakeFiles(DataSet& files)
{
    const std::pair<const char*, Canvas (*)()> backgrounds[] = {
        {"title", Title}, {"garage", Garage}, {"career", Career}, {"options", Options}, {"awards", Awards}};
    for (const auto& [name, draw] : backgrounds)
    {
        Canvas canvas = draw();
        poster::Print(canvas);
        // The game reads these while a menu moves, which needs them as they are.
        files.Add(std::string("data/menu/backgrounds/") + name + ".tga", ToTga(canvas), Packing::Stored);
    }
}
