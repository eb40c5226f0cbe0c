#pragma once

#include "render/bitmap_font.h"

#include <optional>
#include <string>
#include <string_view>

// Writes text on a screen of 640 x 480 units in one of the game's fonts; does nothing if there is no such
// font.
class ScreenPen
{
public:
    ScreenPen(const std::string& font, uint32_t colour, uint32_t alignment, float size = 1.0f);
    ScreenPen(BitmapFont* font, uint32_t colour, uint32_t alignment, float size = 1.0f);

    void Write(float x, float y, std::u16string_view text) const;
    // Each line starts `stepX` further to the right, here and below.
    void WriteWithKeys(float x, float y, std::u16string_view text, float stepX = 0.0f) const;
    // Breaks lines at this width.
    void WriteWrapped(float x, float y, std::u16string_view text, float width, float stepX = 0.0f) const;

private:
    BitmapFont* font_;
    Vector2 scale_;
    std::optional<FontDrawState> look_;
};
