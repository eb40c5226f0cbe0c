#pragma once

#include "ui/screen_canvas.h"

#include <array>

// The whole screen, for menus over a race. Their places count 640 units across, whatever the
// screen's shape, and 480 down: bars and tables fill a wide screen. What has a shape of its own,
// such as icons, keeps it around its middle.
class MenuCanvas : public ScreenCanvas
{
public:
    MenuCanvas(const ScreenFonts& fonts, Material& plain) : ScreenCanvas(fonts, WholeScreen()), plain_(plain)
    {
    }

    // Of this canvas's square units.
    float Across(float x) const { return x * width / kVirtualWidth; }

    void FillQuad(const std::array<Vector2, 4>& corners, uint32_t colour); // clockwise
    void Fill(float x, float y, float wide, float high, uint32_t colour);
    // A share of it, from the left.
    void FillBar(const Vector2& place, const Vector2& size, float share, uint32_t back, uint32_t front);
    void DrawPicture(const SpriteSheet* picture, const Vector2& middle, float opacity = 1.0f);

    void Print(const Text& look, const Vector2& place, std::u16string_view text)
    {
        Write(look, Across(place.x), place.y, text);
    }
    void PrintWithKeys(const Text& look, const Vector2& place, std::u16string_view text)
    {
        WriteWithKeys(look, Across(place.x), place.y, text);
    }

private:
    Material& plain_;
};
