#pragma once

#include "app/palette.h"
#include "render/bitmap_font.h"
#include "render/screen.h"
#include "render/sprite_sheet.h"
#include "render/text_effects.h"

#include <array>
#include <string>
#include <string_view>

enum ScreenFont
{
    FONT_TITLE, // captions and banners
    FONT_NUMBERS,
    FONT_LARGE,
    FONT_MEDIUM,
    FONT_SMALL,
    FONT_TINY,
    FONT_COUNT,
};

// Found once for a race: a missing font ends the program with its name.
struct ScreenFonts
{
    ScreenFonts();
    // A text that shows keys, in lines of at most so many units.
    std::u16string Wrap(ScreenFont font, std::u16string_view text, float width) const;

    std::array<BitmapFont*, FONT_COUNT> fonts;
};

// Pixels
struct ScreenPart
{
    int x = 0, y = 0, width = 0, height = 0;
};

ScreenPart WholeScreen();

// A part of the screen while displays are drawn into it; what reaches beyond is cut. All places
// are units: the whole screen is 480 high, and a unit as wide as it is high, so that round things
// are round. Parts of half the screen's width have smaller units, and room for as much.
//
// Letters lie above all pictures, and reach the device at once when the canvas ends.
class ScreenCanvas
{
public:
    struct Text
    {
        ScreenFont font = FONT_TITLE;
        uint32_t colour = 0xFFFFFFFF;
        uint32_t alignment = TEXT_LEFT;
        float scale = 1.0f;
        float spacing = 0.0f; // more between letters
    };

    ScreenCanvas(const ScreenFonts& fonts, const ScreenPart& part);

    // The picture, ready to be drawn.
    const SpriteSheet& Use(const SpriteSheet* picture);
    // Stretched to a size.
    void Stretch(const SpriteSheet* picture, float x, float y, float width, float height,
                 float opacity = 1.0f);
    // A bar's picture as a plate of any height: the line at its foot keeps its thickness.
    void DrawPlate(const SpriteSheet* bar, float x, float y, float width, float height);
    void SetMaterial(Material* material);
    // After something else has drawn.
    void ForgetMaterial() { material_ = nullptr; }

    void Write(const Text& look, float x, float y, std::u16string_view text);
    // In lines of at most this width; 0 for one line.
    void WriteWrapped(const Text& look, float x, float y, std::u16string_view text, float wrapWidth);
    void WriteWithKeys(const Text& look, float x, float y, std::u16string_view text);
    // The same through an effect; a width above 0 breaks the text into lines.
    void WriteWith(TextEffectSlot& effect, const Text& look, float x, float y, std::u16string_view text,
                   float wrapWidth = 0.0f);
    float WidthOf(const Text& look, std::u16string_view text) const;
    BitmapFont::Size MeasureWithKeys(const Text& look, std::u16string_view text) const;
    float LineHeight(const Text& look) const;

    Vector2 TopLeft(Vector2 offset = {}) const { return {left + offset.x, top + offset.y}; }
    Vector2 TopRight(Vector2 offset = {}) const { return {left + width + offset.x, top + offset.y}; }
    Vector2 BottomLeft(Vector2 offset = {}) const { return {left + offset.x, top + height + offset.y}; }
    Vector2 BottomRight(Vector2 offset = {}) const
    {
        return {left + width + offset.x, top + height + offset.y};
    }

    const Vector2 unit; // pixels
    // Of the whole screen's units, which are those of HudParticles.
    const float size;
    // The part of the screen
    const float left, top, width, height;

private:
    // The font with the text's look, while it lives.
    struct Pen
    {
        Pen(const ScreenCanvas& canvas, const Text& look);

        BitmapFont& font;
        FontDrawState style;
    };

    // What must last until the letters are drawn.
    struct Window
    {
        Window(const ScreenPart& part, Vector2 unit);
        ~Window();

        ScreenUnit ownUnit;
        ScreenPart before;
    };

    const ScreenFonts& fonts_;
    Window window_;
    std::array<BitmapFont::Batch, FONT_COUNT> letters_;
    Material* material_ = nullptr;
};
