// The game's nine fonts: DejaVu's condensed letters, white so that the game can tint them,
// with an edge of ink that keeps them readable on whatever lies behind.
#include "art/canvas.h"
#include "art/lettering.h"
#include "art/style.h"
#include "builder/data_set.h"
#include "core/fatal_error.h"
#include "writers/font_writer.h"

#include <cmath>

namespace
{
// Letters are measured in whole units of the 640 x 480 screen, but drawn finer.
constexpr int kPixelsPerUnit = 3;

struct Font
{
    const char* name;
    const char* face;
    int height; // of a line
    float edge; // of ink around each letter
    bool isLeaning;
    const char16_t* letters;
};

constexpr const char16_t* kDigits =
    u" 0123456789:'\".,+-/%x#()ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz!?&";
constexpr const char16_t* kAllLetters =
    u" !\"#$%&'()*+,-./0123456789:;<=>?@ABCDEFGHIJKLMNOPQRSTUVWXYZ[\\]^_`abcdefghijklmnopqrstuvwxyz{|}~"
    u"¡¢£¥§©«®°±²³´·¿×÷ÀÁÂÃÄÅÆÇÈÉÊËÌÍÎÏÐÑÒÓÔÕÖØÙÚÛÜÝÞßàáâãäåæçèéêëìíîïðñòóôõöøùúûüýþÿŒœŠšŽžŸ"
    u"–—‘’‚“”„•…€™";

constexpr Font kFonts[] = {
    {"FontTiny", style::kTextFace, 11, 0.5f, false, kAllLetters},
    {"FontSmall", style::kHeadlineFace, 14, 0.6f, false, kAllLetters},
    {"FontMedium", style::kHeadlineFace, 18, 0.8f, false, kAllLetters},
    {"FontLarge", style::kHeadlineFace, 26, 1.1f, false, kAllLetters},
    {"Title", style::kHeadlineFace, 30, 1.4f, true, kAllLetters},
    {"HUDNumbers", style::kHeadlineFace, 34, 1.5f, true, kDigits},
    {"FontHuge", style::kHeadlineFace, 64, 2.4f, true, kDigits},
};

// Names that share the letters of another font.
constexpr std::pair<const char*, const char*> kSameAs[] = {
    {"FontSmallNumbers", "FontSmall"},
    {"FontRank", "HUDNumbers"},
};

class FontSheet
{
public:
    FontSheet(const Font& font, int side)
        : font_(font), face_(font.face), side_(side), canvas_(side, side, kPixelsPerUnit)
    {
        // Accents need the room above a capital that a descender needs below the line, and a bit.
        capitals_ = static_cast<float>(font.height) * 0.6f;
        baseline_ = static_cast<float>(font.height) * 0.79f;
        source_.cellHeight = static_cast<float>(font.height);
        source_.baseline = baseline_;
        source_.lineAdvance = static_cast<float>(font.height);
        source_.fallback = Draw(u'?');
        for (const char16_t* letter = font.letters; *letter != 0; ++letter)
            source_.glyphs[*letter] = Draw(*letter);
    }

    void Save(DataSet& files) const
    {
        const std::string path = std::string("data/global/Fonts/") + font_.name;
        files.Add(path + ".tga", ToTga(canvas_));
        files.Add(path + ".font", WriteFont(source_));
    }

private:
    FontGlyph Draw(char16_t letter)
    {
        const float lean = font_.isLeaning ? style::kLean : 0.0f;
        const Path path = face_.Letter(letter, capitals_, 0, baseline_)
                              .Transformed(1, -lean, 0, 1, lean * (baseline_ - capitals_ / 2), 0);
        FontGlyph glyph;
        const float advance = face_.Width(letter, capitals_) + font_.edge * 0.5f;
        const bool isBlank = path.Outlines().empty();
        const float left = isBlank ? 0 : std::floor(path.Bounds().left - font_.edge);
        const float right = isBlank ? 1 : std::ceil(path.Bounds().right + font_.edge);
        glyph.leftOffset = static_cast<int16_t>(left);
        glyph.width = static_cast<int16_t>(right - left);
        // The pen goes from the picture's left edge.
        glyph.advance = static_cast<int16_t>(std::lround(advance) - glyph.leftOffset);

        const Vector2 place = Room(glyph.width);
        const Path placed = path.Moved(place.x - left, place.y);
        canvas_.Stroke(placed, font_.edge * 2, style::kInk);
        canvas_.Fill(placed, Hex(0xffffff));

        const float unit = static_cast<float>(kPixelsPerUnit) / static_cast<float>(side_);
        glyph.left = place.x * unit;
        glyph.top = place.y * unit;
        glyph.right = (place.x + static_cast<float>(glyph.width)) * unit;
        glyph.bottom = (place.y + source_.cellHeight) * unit;
        return glyph;
    }

    // The next free place in the sheet, a unit away from all others.
    Vector2 Room(int width)
    {
        if ((nextX_ + width + 1) * kPixelsPerUnit > side_)
        {
            nextX_ = 0;
            nextY_ += font_.height + 1;
        }
        if ((nextY_ + font_.height) * kPixelsPerUnit > side_)
            FatalError("The letters of %s do not fit into %d x %d pixels", font_.name, side_, side_);
        const Vector2 place{static_cast<float>(nextX_), static_cast<float>(nextY_)};
        nextX_ += width + 1;
        return place;
    }

    const Font& font_;
    Typeface face_;
    int side_;
    Canvas canvas_;
    float capitals_, baseline_;
    int nextX_ = 0, nextY_ = 0;
    FontSource source_;
};
} // namespace

void MakeFiles(DataSet& files)
{
    std::string script = "Fonts = {\n";
    const auto addEntry = [&](const std::string& name, const std::string& source)
    {
        const std::string path = "\"data/global/Fonts/" + source;
        script += "  " + name + " = { Texture = " + path + ".tga\", Data = " + path + ".font\" },\n";
    };
    for (const Font& font : kFonts)
    {
        FontSheet(font, font.height < 16 ? 512 : font.height < 40 ? 1024 : 2048).Save(files);
        addEntry(font.name, font.name);
    }
    for (const auto& [name, source] : kSameAs)
        addEntry(name, source);
    files.Add("data/global/Fonts/fonts.ked", ToBytes(script + "}\n"));
}
