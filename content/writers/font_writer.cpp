#include "writers/font_writer.h"

#include "writers/byte_writer.h"

namespace
{
constexpr uint32_t kVersion = 5;

void WriteGlyph(ByteWriter& out, const FontGlyph& glyph)
{
    for (const float edge : {glyph.left, glyph.top, glyph.right, glyph.bottom})
        out.Write(edge);
    for (const int16_t pixels : {glyph.leftOffset, glyph.width, glyph.advance, int16_t{0}})
        out.Write(pixels);
}
} // namespace

Bytes WriteFont(const FontSource& font)
{
    ByteWriter out;
    out.Write(kVersion);
    for (const float metric : {font.cellHeight, font.topOffset, font.baseline, font.lineAdvance})
        out.Write(metric);

    // Maps every code up to the highest to its glyph; 0 is the fallback.
    const char16_t highest = font.glyphs.empty() ? u'\0' : font.glyphs.rbegin()->first;
    std::vector<uint16_t> numbers(size_t{highest} + 1);
    uint16_t next = 1;
    for (const auto& [code, glyph] : font.glyphs)
        numbers[code] = next++;
    out.Write<uint16_t>(highest);
    out.WriteArray<uint16_t>(numbers);

    out.Write(static_cast<uint32_t>(next));
    WriteGlyph(out, font.fallback);
    for (const auto& [code, glyph] : font.glyphs)
        WriteGlyph(out, glyph);
    return out.Take();
}
