#include "render/bitmap_font.h"

#include "core/file.h"
#include "render/screen.h"
#include "render/texture.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

namespace
{
constexpr uint32_t kVersion = 5;
constexpr uint32_t kTextureFlags = TEXTURE_ON_SCREEN | TEXTURE_COMPRESSED;

// Letters blur unless they are on whole pixels. The small offset makes positions half-way between two pixels
// round the same way along a whole line, despite accumulated rounding errors.
float NearestPixel(float place)
{
    return std::floor(place + 0.5f + 1.0f / 64.0f);
}

bool IsDigit(char16_t c)
{
    return c >= u'0' && c <= u'9';
}
} // namespace

float BitmapFont::globalScale = 1.0f;

// Where a line starts, and how far its gradient has got.
struct BitmapFont::Line
{
    float start = 0.0f;
    float width = 0.0f;
    float shaded = 0.0f;
};

std::unique_ptr<BitmapFont> BitmapFont::Load(const std::string& textureFile, const std::string& fontFile)
{
    const Bytes bytes = KCORE::File::ReadAll(fontFile);
    ByteReader reader(bytes, fontFile);
    if (const auto version = reader.Read<uint32_t>("the version"); version != kVersion)
    {
        // All texts in this font will be missing, so say why.
        std::fprintf(stderr, "%s: expected version %u, found %u\n", fontFile.c_str(), kVersion, version);
        return nullptr;
    }

    auto font = std::make_unique<BitmapFont>();
    font->cellHeight_ = reader.Read<float>("the cell height");
    font->topPadding = reader.Read<float>("the top offset");
    reader.Read<float>("the third metric");
    font->lineAdvance_ = reader.Read<float>("the line advance");
    const size_t lastCharacter = reader.Read<uint16_t>("the last character");
    font->characterMap_ = reader.ReadArray<uint16_t>(lastCharacter + 1, "character map entries");
    const size_t glyphs = reader.ReadCount(sizeof(Glyph), "glyphs");
    if (glyphs == 0)
        reader.Refuse("expected at least the glyph for missing characters, got none");
    font->glyphs_ = reader.ReadArray<Glyph>(glyphs, "glyphs");
    for (uint16_t& glyph : font->characterMap_)
        glyph = glyph < glyphs ? glyph : 0;

    font->texture_ = GetRenderDevice()->LoadTexture(nullptr, textureFile, kTextureFlags);
    font->material_.textures[0] = font->texture_.get();
    font->material_.flags = MATERIAL_NO_DEPTH_WRITE | MATERIAL_ALPHA_TEST;
    return font;
}

const BitmapFont::Glyph& BitmapFont::GlyphOf(char16_t character) const
{
    return glyphs_[character < characterMap_.size() ? characterMap_[character] : 0];
}

float BitmapFont::Advance(const Glyph& glyph) const
{
    return (static_cast<float>(glyph.leftOffset + glyph.advance) + style.spacing) * ScaleX();
}

float BitmapFont::GetCharAdvance(char16_t character) const
{
    return Advance(GlyphOf(character));
}

BitmapFont::Size BitmapFont::MeasureText(std::u16string_view text, bool stopAtNewline,
                                         bool skipColourCodes) const
{
    Size size{0.0f, cellHeight_ * ScaleY()};
    float line = 0.0f;
    for (size_t i = 0; i < text.size(); ++i)
    {
        const char16_t next = i + 1 < text.size() ? text[i + 1] : u'\0';
        if (skipColourCodes && text[i] == u'#' && IsDigit(next))
        {
            while (i + 1 < text.size() && IsDigit(text[i + 1]))
                ++i;
            continue;
        }
        if (skipColourCodes && text[i] == u'#' && next == u'#')
            ++i;
        if (text[i] == u'\n')
        {
            if (stopAtNewline)
                break;
            line = 0.0f;
            size.height += lineAdvance_ * ScaleY();
        }
        line += GetCharAdvance(text[i]);
        size.width = std::max(size.width, line);
    }
    return size;
}

BitmapFont::Line BitmapFont::BeginLine(std::u16string_view rest, float x, uint32_t flags) const
{
    const uint32_t alignment = flags & TEXT_ALIGNMENT;
    if (alignment == TEXT_LEFT && !style.gradient)
        return {x, 0.0f, 0.0f};
    const float width = MeasureText(rest, true).width;
    const float back = alignment == TEXT_LEFT ? 0.0f : alignment == TEXT_CENTRED ? width * 0.5f : width;
    return {x - back, width, 0.0f};
}

void BitmapFont::DrawString(float x, float y, uint32_t flags, float width, std::u16string_view text)
{
    const Batch batch(*this);
    DrawLines(x, y + topPadding * ScaleY(), flags | style.flags, width, text);
}

void BitmapFont::DrawLines(float x, float y, uint32_t flags, float width, std::u16string_view text)
{
    const bool clipped = (flags & TEXT_CLIPPED) && width > 0.0f && width <= MeasureText(text, true).width;
    const float dots = 3.0f * GetCharAdvance(u'.');

    Line line = BeginLine(text, x, flags);
    float pen = line.start;
    for (size_t i = 0; i < text.size(); ++i)
    {
        if (text[i] == u'\n')
        {
            line = BeginLine(text.substr(i + 1), x, flags);
            pen = line.start;
            y += lineAdvance_ * ScaleY();
            continue;
        }
        const Glyph& glyph = GlyphOf(text[i]);
        const float left = pen + static_cast<float>(glyph.leftOffset) * ScaleX();
        if (clipped && x + width < left + static_cast<float>(glyph.width) * ScaleX() + dots)
            return DrawLines(pen, y, TEXT_LEFT, 0.0f, u"...");
        uint32_t leftColour = style.colour, rightColour = style.colour;
        if (style.gradient && line.width > 0.0f)
        {
            const auto shade = [&] {
                return MixColours(style.gradientLeft, style.gradientRight,
                                  std::min(line.shaded / line.width, 1.0f));
            };
            leftColour = shade();
            line.shaded += static_cast<float>(glyph.leftOffset + glyph.advance) * ScaleX();
            rightColour = shade();
        }
        AddGlyph(glyph, pen, y, leftColour, rightColour);
        pen += Advance(glyph);
    }
}

void BitmapFont::AddGlyph(const Glyph& glyph, float x, float y, uint32_t leftColour, uint32_t rightColour)
{
    const float left = NearestPixel(x + static_cast<float>(glyph.leftOffset) * ScaleX());
    const float top = NearestPixel(y);
    const float right = left + NearestPixel(static_cast<float>(glyph.width) * ScaleX());
    const float bottom = top + NearestPixel(cellHeight_ * ScaleY());
    batch_.push_back({{{left, top, 1.0f, leftColour, glyph.u0, glyph.v0},
                       {right, top, 1.0f, rightColour, glyph.u1, glyph.v0},
                       {right, bottom, 1.0f, rightColour, glyph.u1, glyph.v1},
                       {left, bottom, 1.0f, leftColour, glyph.u0, glyph.v1}}});
}

void BitmapFont::SendBatch()
{
    if (batch_.empty())
        return;
    RenderDevice& device = *GetRenderDevice();
    material_.blendMode = style.blendMode;
    device.Begin2D();
    device.SetSpriteMaterial(&material_);
    for (const Quad& quad : batch_)
        device.AddQuad(quad.corners);
    device.End2D();
    batch_.clear();
}

template <typename Use>
void BitmapFont::ForEachWrappedLine(std::u16string_view text, float width, const Use& useLine) const
{
    for (size_t start = 0, end = 0; start <= text.size(); start = end + 1)
    {
        end = std::min(text.find(u'\n', start), text.size());
        const std::u16string_view paragraph = text.substr(start, end - start);
        size_t lineStart = 0, lineEnd = 0;
        for (size_t word; (word = paragraph.find_first_not_of(u' ', lineEnd)) != std::u16string_view::npos;)
        {
            const size_t wordEnd = std::min(paragraph.find(u' ', word), paragraph.size());
            // A word too long for a line gets one of its own.
            if (lineEnd > lineStart &&
                MeasureText(paragraph.substr(lineStart, wordEnd - lineStart)).width >= width)
            {
                useLine(paragraph.substr(lineStart, lineEnd - lineStart));
                lineStart = word;
            }
            lineEnd = wordEnd;
        }
        useLine(paragraph.substr(lineStart, lineEnd - lineStart));
    }
}

void BitmapFont::DrawWrapped(std::u16string_view text, float x, float y, float width, float stepX)
{
    const Batch batch(*this);
    ForEachWrappedLine(text, width,
                       [&](std::u16string_view line)
                       {
                           DrawString(x, y, 0, 0.0f, line);
                           x += stepX;
                           y += cellHeight_ * ScaleY();
                       });
}

std::u16string BitmapFont::Wrap(std::u16string_view text, float width) const
{
    std::u16string wrapped;
    ForEachWrappedLine(text, width, [&](std::u16string_view line) { wrapped.append(line) += u'\n'; });
    wrapped.pop_back(); // there is always a line
    return wrapped;
}

FontDrawState::FontDrawState(BitmapFont& font, float scaleX, float scaleY, uint32_t colour,
                             uint32_t alignment)
    : font_(font), saved_(font.style)
{
    font.style.scaleX = scaleX;
    font.style.scaleY = scaleY;
    font.style.colour = colour;
    font.style.flags = (font.style.flags & ~TEXT_ALIGNMENT) | alignment;
}
