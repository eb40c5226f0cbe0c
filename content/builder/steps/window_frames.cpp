// Frames of windows and the keys of the keyboard on the screen. The game draws these at one
// pixel for each unit, so they are simple enough to be enlarged.
#include "art/canvas.h"
#include "art/style.h"
#include "builder/data_set.h"

namespace
{
constexpr int kPiece = 16;

// The whole frame as if the window were three pieces wide and high.
Canvas Frame()
{
    constexpr float kSide = 3 * kPiece;
    Canvas canvas(3 * kPiece, 3 * kPiece);
    canvas.Fill(RoundedRectangle(1, 1, kSide - 2, kSide - 2, 9), style::kInk, 0.55f);
    canvas.Fill(RoundedRectangle(2, 2, kSide - 4, kSide - 4, 8), style::kPaper);
    canvas.Fill(RoundedRectangle(4, 4, kSide - 8, kSide - 8, 6), Mix(style::kInk, style::kLagoon, 0.12f));
    return canvas;
}

Canvas Cutting(const Canvas& source, int left, int top, int width, int height)
{
    Canvas piece(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            piece.SetPixel(x, y, source.Pixel(left + x, top + y));
    return piece;
}

Canvas KeyboardKey(int width)
{
    constexpr int kHeight = 32;
    Canvas canvas(width, kHeight);
    const auto right = static_cast<float>(width);
    canvas.Fill(RoundedRectangle(1, 1, right - 2, kHeight - 2, 7), style::kPaper, 0.9f);
    canvas.Fill(RoundedRectangle(3, 3, right - 6, kHeight - 6, 5), Mix(style::kInk, style::kLagoon, 0.25f));
    return canvas;
}

// Slides in with the name of the song: room for two lines of text, and a record behind them.
Canvas MusicBar()
{
    constexpr Vector2 kRecord{230, 24};
    Canvas canvas(256, 64);
    canvas.Fill(RoundedRectangle(-24, 1, 279, 46, 23), style::kInk, 0.85f);
    canvas.Fill(Circle(kRecord, 18), style::kPaper);
    canvas.Fill(Circle(kRecord, 17), style::kInk);
    canvas.Fill(Ring(kRecord, 13, 11.8f), style::kSteel, 0.7f);
    canvas.Fill(Circle(kRecord, 7), style::kSignal);
    canvas.Fill(Circle(kRecord, 1.7f), style::kPaper);
    return canvas;
}
} // namespace

void MakeFiles(DataSet& files)
{
    // Each piece has one name for dialogs and one for the scripts' windows.
    const struct
    {
        const char *dialog, *script;
        int column, row;
    } pieces[] = {
        {"border_upleft", "border_up_left", 0, 0},       {"border_up", "", 1, 0},
        {"border_upright", "border_up_right", 2, 0},     {"border_left", "", 0, 1},
        {"window_background", "border_centre", 1, 1},    {"border_right", "", 2, 1},
        {"border_downleft", "border_down_left", 0, 2},   {"border_down", "", 1, 2},
        {"border_downright", "border_down_right", 2, 2},
    };
    const Canvas frame = Frame();
    for (const auto& piece : pieces)
    {
        const Bytes tga = ToTga(Cutting(frame, piece.column * kPiece, piece.row * kPiece, kPiece, kPiece));
        for (const std::string name : {piece.dialog, piece.script})
            if (!name.empty())
                files.Add("data/menu/" + name + ".tga", tga);
    }
    files.Add("data/menu/keyboard_button_small.tga", ToTga(KeyboardKey(32)));
    files.Add("data/menu/keyboard_button_big.tga", ToTga(KeyboardKey(128)));
    files.Add("data/menu/musicbar.tga", ToTga(MusicBar()));
}
