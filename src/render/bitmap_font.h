#pragma once

#include "render/material.h"
#include "render/render_device.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

template <typename... Values> std::u16string FormatWide(std::u16string_view format, const Values&... values);

enum TextFlags : uint32_t
{
    TEXT_LEFT = 0,
    TEXT_CENTRED = 1,
    TEXT_RIGHT = 2,
    TEXT_ALIGNMENT = 3,
    TEXT_CLIPPED = 0x100, // cut to the given width, ending with three dots
};

// How a font draws unless told otherwise.
struct FontStyle
{
    uint32_t colour = 0xFFFFFFFF; // ARGB
    float scaleX = 1.0f;
    float scaleY = 1.0f;
    float spacing = 0.0f;  // pixels between letters
    uint32_t flags = 0;    // added to those of every call
    bool gradient = false; // across each line, from the left colour to the right one
    uint32_t gradientLeft = 0xFFFFFFFF;
    uint32_t gradientRight = 0xFFFFFFFF;
    uint32_t blendMode = 1;
};

// Draws text from a texture of glyphs. Positions are pixels.
class BitmapFont
{
public:
    // Collects everything the font draws while a batch exists. The last one to end sends it to the device.
    class Batch
    {
    public:
        explicit Batch(BitmapFont& font) : font_(font) { ++font_.nesting_; }
        ~Batch()
        {
            if (--font_.nesting_ == 0)
                font_.SendBatch();
        }
        Batch(const Batch&) = delete;
        Batch& operator=(const Batch&) = delete;

    private:
        BitmapFont& font_;
    };

    struct Size
    {
        float width = 0.0f;
        float height = 0.0f;
    };

    // Null if the font file has another version.
    static std::unique_ptr<BitmapFont> Load(const std::string& textureFile, const std::string& fontFile);

    void DrawString(float x, float y, uint32_t flags, float width, std::u16string_view text);
    void DrawText(std::u16string_view text, float x, float y) { DrawString(x, y, 0, 0.0f, text); }
    // No caller in the game. A new one has to include "core/wide_text.h".
    template <typename... Values>
    void Printf(float x, float y, std::u16string_view format, const Values&... values)
    {
        DrawText(FormatWide(format, values...), x, y);
    }
    // Breaks lines between words to fit `width`. Each line starts `stepX` further to the right.
    void DrawWrapped(std::u16string_view text, float x, float y, float width, float stepX = 0.0f);
    // The same lines as one text with line breaks.
    std::u16string Wrap(std::u16string_view text, float width) const;

    // Codes like "#12" set the colour in some texts and take no space there; "##" is a single "#".
    Size MeasureText(std::u16string_view text, bool stopAtNewline = false,
                     bool skipColourCodes = false) const;
    float GetCharAdvance(char16_t character) const;

    FontStyle style;
    float topPadding = 0.0f; // from the font file, unless the registry sets another

    // Scales all fonts.
    static float globalScale;

private:
    struct Glyph
    {
        float u0, v0, u1, v1;
        int16_t leftOffset; // the pen advances by this before the glyph
        int16_t width;
        int16_t advance; // and by this after it
        int16_t reserved;
    };
    static_assert(sizeof(Glyph) == 24);
    struct Quad
    {
        SpriteVertex corners[4];
    };

    struct Line;

    const Glyph& GlyphOf(char16_t character) const;
    float ScaleX() const { return style.scaleX * globalScale; }
    float ScaleY() const { return style.scaleY * globalScale; }
    float Advance(const Glyph& glyph) const;
    Line BeginLine(std::u16string_view rest, float x, uint32_t flags) const;
    // `y` is the top of the first line, including the padding.
    void DrawLines(float x, float y, uint32_t flags, float width, std::u16string_view text);
    template <typename Use>
    void ForEachWrappedLine(std::u16string_view text, float width, const Use& useLine) const;
    void AddGlyph(const Glyph& glyph, float x, float y, uint32_t leftColour, uint32_t rightColour);
    void SendBatch();

    TextureRef texture_;
    Material material_;
    std::vector<uint16_t> characterMap_; // glyph indices; 0 is the glyph for missing characters
    std::vector<Glyph> glyphs_;
    float cellHeight_ = 0.0f;
    float lineAdvance_ = 0.0f;

    int nesting_ = 0;
    std::vector<Quad> batch_;
};

// Saves a font's size, colour and alignment, and restores them at the end of the scope.
class FontDrawState
{
public:
    FontDrawState(BitmapFont& font, float scaleX, float scaleY, uint32_t colour, uint32_t alignment);
    ~FontDrawState() { font_.style = saved_; }
    FontDrawState(const FontDrawState&) = delete;
    FontDrawState& operator=(const FontDrawState&) = delete;

private:
    BitmapFont& font_;
    FontStyle saved_;
};
