// The equipment and signs of the stunt games.
#include "art/noise.h"
#include "art/poster.h"
#include "art/style.h"
#include "builder/data_set.h"
#include "shapes/game_props.h"
#include "shapes/stall_pictures.h"

#include <algorithm>

namespace
{
using namespace game_pictures;

constexpr int kColumn = 64, kRow = 32; // pixels per 32nd of the sheet's sides

// Cards are a third taller than wide, but their textures are square, so shapes are drawn flatter.
constexpr float kFlat = 0.74f;

void DrawCard(Canvas& canvas, int suit, int rank)
{
    constexpr const char* kLetters[] = {"A", "2", "3", "4", "5", "6", "7", "8", "9", "10", "J", "Q", "K"};
    const Colour ink = suit % 2 == 0 ? style::kSignal : style::kInk;
    canvas.FillAll(Hex(0xfffaf0));
    canvas.Stroke(Rectangle(3, 3, 122, 122), 5, style::kInk);
    canvas.Fill(HeadlineFace().Centred(kLetters[rank], 62, 0, 0).Scaled(1, kFlat + 0.1f).Moved(64, 64), ink);
    canvas.Fill(poster::Suit(suit).Scaled(27, 27 * kFlat).Moved(64, 94), ink);
}

void DrawJoker(Canvas& canvas)
{
    canvas.FillAll(style::kSun);
    canvas.Stroke(Rectangle(3, 3, 122, 122), 5, style::kInk);
    canvas.Fill(HeadlineFace().Centred("JOKER", 32, 64, 80), style::kInk);
}

void DrawCardBack(Canvas& canvas)
{
    canvas.FillAll(style::kPaper);
    canvas.Fill(Rectangle(9, 7, 110, 114), style::kSignal);
    for (int i = 0; i < 5; ++i)
        for (int k = 0; k < 5; ++k)
            canvas.Fill(poster::Suit(2).Scaled(9, 9 * kFlat).Moved(22 + 21 * i, 22 + 21 * k), style::kPaper);
}

void DrawHoopNumber(Canvas& canvas, int points)
{
    canvas.FillAll(style::kInk);
    canvas.Fill(Circle({96, 96}, 88), Mix(style::kSun, style::kSignal, 0.08f * static_cast<float>(points)));
    canvas.Fill(HeadlineFace().Centred(std::to_string(points), 104, 96, 148), style::kInk);
}

void DrawHoopUsed(Canvas& canvas)
{
    canvas.FillAll(style::kInk);
    canvas.Stroke(Circle({96, 96}, 78), 10, style::kSteel);
    canvas.StrokeOpen(Path().MoveTo({52, 52}).LineTo({140, 140}), 16, style::kSteel);
    canvas.StrokeOpen(Path().MoveTo({140, 52}).LineTo({52, 140}), 16, style::kSteel);
}

// A window pane reflecting the sky, with some putty still on it.
void DrawPane(Canvas& canvas)
{
    canvas.FillAll(
        LinearGradient({0, 0}, Hex(0xd8f0ee), {192, 192}, Mix(style::kLagoon, style::kPaper, 0.35f)));
    for (const float x : {10.0f, 62.0f})
        canvas.Fill(Polygon({{x, 192}, {x + 90, 0}, {x + 124, 0}, {x + 34, 192}}), Hex(0xffffff), 0.5f);
    canvas.StrokeOpen(Path().MoveTo({150, 150}).LineTo({176, 176}), 5, style::kInk, 0.5f);
    canvas.StrokeOpen(Path().MoveTo({176, 150}).LineTo({150, 176}), 5, style::kInk, 0.5f);
}

// The face of a keeper who has seen them all coming, and caught a few.
void DrawFace(Canvas& canvas)
{
    canvas.FillAll(style::kPeach);
    canvas.Fill(Rectangle(0, 0, 192, 46), style::kSignal);
    canvas.Fill(Rectangle(0, 40, 192, 14), style::kPaper);
    for (const float x : {62.0f, 130.0f})
    {
        canvas.Fill(Circle({x, 88}, 20), Hex(0xffffff));
        canvas.Fill(Circle({x, 92}, 9), style::kInk);
        canvas.StrokeOpen(Path().MoveTo({x - 22, 64}).LineTo({x + 22, 68}), 7, style::kInk);
    }
    canvas.Fill(RoundedRectangle(56, 126, 80, 34, 15), style::kInk);
    canvas.Fill(Rectangle(68, 128, 56, 12), Hex(0xffffff));
}

void DrawShirt(Canvas& canvas)
{
    canvas.FillAll(style::kSun);
    for (const float y : {40.0f, 120.0f})
        canvas.Fill(Rectangle(0, y, 192, 26), style::kInk);
    canvas.Fill(Circle({96, 92}, 44), style::kPaper);
    canvas.Fill(HeadlineFace().Centred("1", 62, 96, 122), style::kInk);
}

void DrawTargetDummy(Canvas& canvas)
{
    canvas.FillAll(Hex(0x2f6fd0));
    canvas.Fill(Rectangle(0, 130, 192, 30), style::kPaper);
    for (const float x : {48.0f, 144.0f})
        for (const auto& [radius, ink] :
             {std::pair{38.0f, style::kPaper}, {26.0f, style::kSignal}, {13.0f, style::kPaper}})
            canvas.Fill(Circle({x, 68}, radius), ink);
}

Canvas Games()
{
    Canvas sheet(kParts * kColumn, kParts * kRow);
    const auto add = [&sheet](const PropPicture& picture, const auto& draw)
    {
        Canvas part(picture.width * kColumn, picture.height * kRow);
        draw(part);
        sheet.Paste(part, picture.left * kColumn, picture.top * kRow);
    };
    for (int suit = 0; suit < 4; ++suit)
        for (int rank = 0; rank < 13; ++rank)
            add(Card(suit, rank), [=](Canvas& canvas) { DrawCard(canvas, suit, rank); });
    add(kJoker, DrawJoker);
    add(kCardBack, DrawCardBack);
    for (int points = 1; points <= 10; ++points)
        add(HoopNumber(points), [=](Canvas& canvas) { DrawHoopNumber(canvas, points); });
    add(kHoopUsed, DrawHoopUsed);
    add(kPane, DrawPane);
    add(kFace, DrawFace);
    add(kShirt, DrawShirt);
    add(kTargetDummy, DrawTargetDummy);

    std::vector<Colour> inks(style::kDrivers.begin(), style::kDrivers.end());
    inks.insert(inks.end(), {Hex(0x26232f), Hex(0xfffaf0), Mix(style::kSteel, style::kInk, 0.3f),
                             style::kEarth, Hex(0x2f8a4a), style::kSignal, style::kPaper, style::kPeach});
    for (size_t i = 0; i < inks.size(); ++i)
        add(Ink(static_cast<int>(i)),
            [&](Canvas& canvas)
            {
                canvas.FillAll(
                    [&](float x, float y) {
                        return Mix(inks[i], style::kInk,
                                   0.1f * Smooth(0.5f, 0.6f, Clouds(x / 22, y / 22, 3, 0, 21)));
                    });
            });
    return sheet;
}

constexpr int kUnit = 64; // pixels per sixteenth of the stalls' sheet

void DrawSign(Canvas& canvas, const StallSign& sign)
{
    const auto width = static_cast<float>(canvas.Width()), height = static_cast<float>(canvas.Height());
    canvas.FillAll(sign.back);
    canvas.Stroke(Rectangle(8, 8, width - 16, height - 16), 6, sign.letters);
    for (float x = 24; x < width; x += 32) // lamps
        for (const float y : {8.0f, height - 8})
            canvas.Fill(Circle({x, y}, 5), style::kPaper);
    const float tall = std::min(0.6f * height, 0.6f * height * 0.88f * width /
                                                   HeadlineFace().Width(sign.text, 0.6f * height));
    const Path text = HeadlineFace()
                          .Centred(sign.text, tall, width / 2, (height + tall) / 2)
                          .Transformed(1, -style::kLean, 0, 1, style::kLean * height / 2, 0);
    canvas.Fill(text.Moved(4, 4), style::kInk);
    canvas.Fill(text, sign.letters);
}

Canvas Stalls()
{
    using namespace stall_pictures;
    Canvas sheet(16 * kUnit, 16 * kUnit);
    const auto add = [&sheet](const SightPicture& picture, const auto& draw)
    {
        Canvas part(picture.width * kUnit, picture.height * kUnit);
        draw(part);
        sheet.Paste(part, picture.left * kUnit, picture.top * kUnit);
    };
    for (int i = 0; i < static_cast<int>(std::size(kStallSigns)); ++i)
        add(NameOf(i), [i](Canvas& canvas) { DrawSign(canvas, kStallSigns[i]); });
    for (int digit = 0; digit < 10; ++digit)
        add(Digit(digit),
            [digit](Canvas& canvas)
            {
                canvas.FillAll(style::kInk);
                canvas.Fill(HeadlineFace()
                                .Centred(std::to_string(digit), 50, 0, 57)
                                .Scaled(1 / kDigitWidth, 1)
                                .Moved(32, 0),
                            style::kPaper);
            });
    add(kHere,
        [](Canvas& canvas)
        {
            canvas.FillAll(style::kSignal);
            canvas.Fill(HeadlineFace().Centred("HERE!", 70, 128, 80), style::kPaper);
            canvas.Fill(Polygon({{92, 88}, {164, 88}, {128, 122}}), style::kPaper);
        });
    return sheet;
}
} // namespace

void MakeFiles(DataSet& files)
{
    const std::string folder = "data/Tracks/Forest/textures/";
    files.Add(folder + "games.dds", ToDds(Games()));
    files.Add(folder + "stalls.dds", ToDds(Stalls()));
}
