#include "art/lettering.h"

#include "art/style.h"
#include "core/fatal_error.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <cmath>

struct Typeface::Face
{
    ~Face()
    {
        FT_Done_Face(face);
        FT_Done_FreeType(library);
    }

    FT_Library library = nullptr;
    FT_Face face = nullptr;
    float capitals = 1.0f; // cap height in font units

    void Select(char32_t letter) const { FT_Load_Char(face, letter, FT_LOAD_NO_SCALE); }
    // Between this letter and the one before it.
    float Kerning(char32_t before, char32_t letter) const
    {
        FT_Vector kerning{};
        FT_Get_Kerning(face, FT_Get_Char_Index(face, before), FT_Get_Char_Index(face, letter),
                       FT_KERNING_UNSCALED, &kerning);
        return static_cast<float>(kerning.x);
    }
};

namespace
{
std::u32string Letters(const std::string& utf8)
{
    std::u32string letters;
    for (const char byte : utf8)
    {
        const auto b = static_cast<unsigned char>(byte);
        if ((b & 0xc0) == 0x80)
            letters.back() = letters.back() << 6 | (b & 0x3f);
        else
            letters.push_back(b < 0x80 ? b : b < 0xe0 ? b & 0x1f : b < 0xf0 ? b & 0x0f : b & 0x07);
    }
    return letters;
}

Vector2 ToPoint(const FT_Vector* v)
{
    return {static_cast<float>(v->x), static_cast<float>(v->y)};
}

Path OutlineOf(FT_Outline& outline)
{
    FT_Outline_Funcs functions{};
    functions.move_to = [](const FT_Vector* to, void* path)
    {
        static_cast<Path*>(path)->MoveTo(ToPoint(to));
        return 0;
    };
    functions.line_to = [](const FT_Vector* to, void* path)
    {
        static_cast<Path*>(path)->LineTo(ToPoint(to));
        return 0;
    };
    functions.conic_to = [](const FT_Vector* control, const FT_Vector* to, void* path)
    {
        static_cast<Path*>(path)->CurveTo(ToPoint(control), ToPoint(to));
        return 0;
    };
    functions.cubic_to = [](const FT_Vector* first, const FT_Vector* second, const FT_Vector* to, void* path)
    {
        static_cast<Path*>(path)->CurveTo(ToPoint(first), ToPoint(second), ToPoint(to));
        return 0;
    };
    Path path;
    FT_Outline_Decompose(&outline, &functions, &path);
    return path;
}
} // namespace

Typeface::Typeface(const std::string& file) : face_(std::make_unique<Face>())
{
    if (FT_Init_FreeType(&face_->library) != 0 ||
        FT_New_Face(face_->library, file.c_str(), 0, &face_->face) != 0)
        FatalError("Cannot read the typeface %s", file.c_str());
    face_->Select('H');
    face_->capitals = static_cast<float>(face_->face->glyph->metrics.height);
}

Typeface::~Typeface() = default;

Path Typeface::Letter(char32_t letter, float height, float left, float baseline) const
{
    const float scale = height / face_->capitals;
    face_->Select(letter);
    // In fonts, y points up.
    return OutlineOf(face_->face->glyph->outline).Transformed(scale, 0, 0, -scale, left, baseline);
}

float Typeface::Width(char32_t letter, float height) const
{
    face_->Select(letter);
    return static_cast<float>(face_->face->glyph->metrics.horiAdvance) * height / face_->capitals;
}

Typeface::FittedLetter Typeface::Fitted(char32_t letter, float height) const
{
    constexpr float kUnits = 64.0f; // FreeType's units per pixel
    const float em = height * kUnits * static_cast<float>(face_->face->units_per_EM) / face_->capitals;
    FT_Set_Char_Size(face_->face, 0, std::lround(em), 72, 72);
    FT_Load_Char(face_->face, letter, FT_LOAD_FORCE_AUTOHINT);
    const FT_GlyphSlot glyph = face_->face->glyph;
    return {OutlineOf(glyph->outline).Scaled(1 / kUnits, -1 / kUnits),
            static_cast<int>(std::lround(static_cast<float>(glyph->advance.x) / kUnits))};
}

bool Typeface::Has(char32_t letter) const
{
    return FT_Get_Char_Index(face_->face, letter) != 0;
}

float Typeface::ForEachLetter(const std::string& text, float height, float spacing,
                              const std::function<void(char32_t letter, float left)>& use) const
{
    float left = 0.0f;
    char32_t before = 0;
    for (const char32_t letter : Letters(text))
    {
        if (before != 0)
            left += face_->Kerning(before, letter) * height / face_->capitals + spacing;
        use(letter, left);
        left += Width(letter, height);
        before = letter;
    }
    return left;
}

Path Typeface::Line(const std::string& text, float height, float left, float baseline, float spacing) const
{
    Path line;
    ForEachLetter(text, height, spacing,
                  [&](char32_t letter, float offset)
                  { line.Add(Letter(letter, height, left + offset, baseline)); });
    return line;
}

float Typeface::Width(const std::string& text, float height, float spacing) const
{
    return ForEachLetter(text, height, spacing, [](char32_t, float) {});
}

Path Typeface::Centred(const std::string& text, float height, float middle, float baseline,
                       float spacing) const
{
    return Line(text, height, middle - Width(text, height, spacing) / 2, baseline, spacing);
}

const Typeface& HeadlineFace()
{
    static thread_local const Typeface face(style::kHeadlineFace);
    return face;
}
