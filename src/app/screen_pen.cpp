#include "app/screen_pen.h"

#include "app/button_text.h"
#include "app/fonts.h"
#include "render/screen.h"

ScreenPen::ScreenPen(const std::string& font, uint32_t colour, uint32_t alignment, float size)
    : ScreenPen(GetFonts() ? GetFonts()->FindFont(font) : nullptr, colour, alignment, size)
{
}

ScreenPen::ScreenPen(BitmapFont* font, uint32_t colour, uint32_t alignment, float size)
    : font_(font), scale_(ScreenScale())
{
    if (font)
        look_.emplace(*font, scale_.x * size, scale_.y * size, colour, alignment);
}

void ScreenPen::Write(float x, float y, std::u16string_view text) const
{
    if (font_)
        font_->DrawText(text, x * scale_.x, y * scale_.y);
}

void ScreenPen::WriteWithKeys(float x, float y, std::u16string_view text, float stepX) const
{
    if (font_)
        DrawButtonText(*font_, text, x * scale_.x, y * scale_.y, stepX * scale_.x);
}

void ScreenPen::WriteWrapped(float x, float y, std::u16string_view text, float width, float stepX) const
{
    if (font_)
        font_->DrawWrapped(text, x * scale_.x, y * scale_.y, width * scale_.x, stepX * scale_.x);
}
