#pragma once

#include "core/byte_reader.h"

#include <cstdint>
#include <map>

// A letter's rectangle in the font's texture, from 0 to 1, and how it moves the pen.
struct FontGlyph
{
    float left = 0.0f, top = 0.0f, right = 0.0f, bottom = 0.0f;
    int16_t leftOffset = 0, width = 0, advance = 0; // pixels at scale 1
};

struct FontSource
{
    float cellHeight = 0.0f; // the same for all letters
    float topOffset = 0.0f;
    float baseline = 0.0f;
    float lineAdvance = 0.0f;
    FontGlyph fallback; // for letters that the font lacks
    std::map<char16_t, FontGlyph> glyphs;
};

// The description of a bitmap font, which goes with its texture.
Bytes WriteFont(const FontSource& font);
