#pragma once

#include "ui/screen_canvas.h"

#include <array>

// The whole screen, for menus over a race. Coordinates are 640 x 480 whatever the screen's shape, so bars and
// tables fill a wide screen. Icons and the like keep their shape around their centre.
class MenuCanvas : public ScreenCanvas
{
public:
    MenuCanvas(const ScreenFonts& fonts, Material& plain) : ScreenCanvas(fonts, WholeScreen()), plain_(plain)
    {
    }

    // In the square units of ScreenCanvas.
    float Across(float x) const { return x * width / kVirtualWidth; }

    void FillQuad(const std::array<Vector2, 4>& corners, uint32_t colour); // clockwise
    void Fill(float x, float y, float wide, float high, uint32_t colour);
    // Filled to `share` from the left.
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
