#pragma once

#include "core/file.h"
#include "render/bitmap_font.h"
#include "support/counting_device.h"
#include "writers/font_writer.h"

#include <cmath>
#include <memory>
#include <string>
#include <vector>

// Letters are 10 pixels wide and advance by 10; a dot takes 4, an 'i' 6 including a gap of 1. Each letter's
// u0 identifies it.
inline FontSource TestLetters()
{
    FontSource source;
    source.cellHeight = 12;
    source.lineAdvance = 15;
    source.fallback = {0.5f, 0, 1, 1, 0, 10, 10};
    for (char16_t letter : std::u16string_view(u" abcdefgh#0123456789"))
        source.glyphs[letter] = {static_cast<float>(letter), 0, 1, 1, 0, 10, 10};
    source.glyphs[u'.'] = {u'.', 0, 1, 1, 0, 2, 4};
    source.glyphs[u'i'] = {u'i', 0, 1, 1, 1, 4, 5};
    source.glyphs[u'\n'] = {};
    return source;
}

// Writes the font into the working folder.
inline std::unique_ptr<BitmapFont> LoadLetters(ByteView file)
{
    if (!KCORE::WriteWholeFile("test.font", file))
        return nullptr;
    return BitmapFont::Load("test.tga", "test.font");
}

// Text drawn since the last call, one line for each height: "100,50 abc".
inline std::vector<std::string> TakeLines(CountingDevice& device)
{
    std::vector<std::string> lines;
    float y = -1;
    for (const auto& quad : device.quads)
    {
        if (quad[0].y != y)
            lines.push_back(std::to_string(std::lround(quad[0].x)) + "," +
                            std::to_string(std::lround(quad[0].y)) + " ");
        y = quad[0].y;
        lines.back() += quad[0].u == 0.5f ? '?' : static_cast<char>(quad[0].u);
    }
    device.quads.clear();
    return lines;
}
