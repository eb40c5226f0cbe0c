#include "render/pixels.h"

#include "render/texture.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>

namespace
{
template <typename T> T Load(const std::byte* at)
{
    T value;
    std::memcpy(&value, at, sizeof value);
    return value;
}

// Repeats the top bits below, so that full brightness stays full.
uint32_t Widen(uint32_t value, int bits)
{
    return value << (8 - bits) | value >> (2 * bits - 8);
}

uint32_t Pack(uint32_t a, uint32_t r, uint32_t g, uint32_t b)
{
    return a << 24 | r << 16 | g << 8 | b;
}

uint32_t From555(uint32_t c, uint32_t alpha)
{
    return Pack(alpha, Widen(c >> 10 & 31, 5), Widen(c >> 5 & 31, 5), Widen(c & 31, 5));
}

uint32_t From565(uint32_t c)
{
    return Pack(255, Widen(c >> 11, 5), Widen(c >> 5 & 63, 6), Widen(c & 31, 5));
}

uint32_t From4444(uint32_t c)
{
    return Pack((c >> 12) * 17, (c >> 8 & 15) * 17, (c >> 4 & 15) * 17, (c & 15) * 17);
}

uint32_t FromPalette(const uint8_t* palette, uint32_t index)
{
    if (!palette)
        return Pack(255, index, index, index);
    const uint8_t* entry = palette + index * 3;
    return Pack(255, entry[2], entry[1], entry[0]);
}

uint32_t To555(uint32_t c)
{
    return (c >> 9 & 0x7C00) | (c >> 6 & 0x3E0) | (c >> 3 & 0x1F);
}

uint32_t To565(uint32_t c)
{
    return (c >> 8 & 0xF800) | (c >> 5 & 0x7E0) | (c >> 3 & 0x1F);
}

uint32_t To4444(uint32_t c)
{
    return (c >> 16 & 0xF000) | (c >> 12 & 0xF00) | (c >> 8 & 0xF0) | (c >> 4 & 0xF);
}

template <typename Word, typename Convert>
void Store(std::span<const uint32_t> argb, std::byte* row, Convert convert)
{
    for (uint32_t colour : argb)
    {
        const Word word = static_cast<Word>(convert(colour));
        std::memcpy(row, &word, sizeof word);
        row += sizeof word;
    }
}

uint32_t Mix(uint32_t a, uint32_t b, int partsOfA, int partsOfB)
{
    uint32_t mixed = 0;
    for (int shift = 0; shift < 24; shift += 8)
        mixed |= ((a >> shift & 255) * partsOfA + (b >> shift & 255) * partsOfB) / (partsOfA + partsOfB)
                 << shift;
    return mixed | 0xFF000000;
}

// Each block has two 16-bit colours. Every pixel chooses one of them or a mixture.
void DecodeColours(const std::byte* block, bool canBeClear, uint32_t (&pixels)[16])
{
    const uint16_t first = Load<uint16_t>(block), second = Load<uint16_t>(block + 2);
    std::array<uint32_t, 4> colours{From565(first), From565(second)};
    if (first > second || !canBeClear)
    {
        colours[2] = Mix(colours[0], colours[1], 2, 1);
        colours[3] = Mix(colours[0], colours[1], 1, 2);
    }
    else
    {
        colours[2] = Mix(colours[0], colours[1], 1, 1);
        colours[3] = 0;
    }
    uint32_t indices = Load<uint32_t>(block + 4);
    for (uint32_t& pixel : pixels)
    {
        pixel = colours[indices & 3];
        indices >>= 2;
    }
}

void SetAlpha(uint32_t& pixel, uint32_t alpha)
{
    pixel = (pixel & 0xFFFFFF) | alpha << 24;
}

void DecodeWrittenAlpha(const std::byte* block, uint32_t (&pixels)[16])
{
    uint64_t bits = Load<uint64_t>(block);
    for (uint32_t& pixel : pixels)
    {
        SetAlpha(pixel, (bits & 15) * 17);
        bits >>= 4;
    }
}

void DecodeMixedAlpha(const std::byte* block, uint32_t (&pixels)[16])
{
    uint64_t bits = Load<uint64_t>(block);
    const uint32_t first = bits & 255, second = bits >> 8 & 255;
    std::array<uint32_t, 8> alphas{first, second};
    const uint32_t steps = first > second ? 7 : 5;
    for (uint32_t i = 1; i < steps; ++i)
        alphas[i + 1] = (first * (steps - i) + second * i) / steps;
    if (steps == 5)
        alphas[7] = 255;
    bits >>= 16;
    for (uint32_t& pixel : pixels)
    {
        SetAlpha(pixel, alphas[bits & 7]);
        bits >>= 3;
    }
}

// The range of the source that one row or column of the result covers.
struct Cover
{
    int first, last;
    float firstWeight, lastWeight;
};

std::vector<Cover> CoversOf(int from, int to)
{
    std::vector<Cover> covers(to);
    const float step = static_cast<float>(from) / to;
    for (int i = 0; i < to; ++i)
    {
        const float begin = i * step, end = std::min<float>((i + 1) * step, from);
        Cover& cover = covers[i];
        cover.first = std::min(static_cast<int>(begin), from - 1);
        cover.last = std::clamp(static_cast<int>(std::ceil(end)) - 1, cover.first, from - 1);
        cover.firstWeight = std::min(end, cover.first + 1.0f) - begin;
        cover.lastWeight = end - cover.last;
    }
    return covers;
}

float Weight(const Cover& cover, int i)
{
    return i == cover.first ? cover.firstWeight : i == cover.last ? cover.lastWeight : 1.0f;
}
} // namespace

bool RowToArgb(const std::byte* row, int format, const uint8_t* palette, std::span<uint32_t> argb)
{
    const auto each = [&](int bytes, auto convert)
    {
        for (uint32_t& colour : argb)
        {
            colour = convert(row);
            row += bytes;
        }
        return true;
    };
    const auto word = [](const std::byte* at) { return Load<uint16_t>(at); };
    const auto byte = [](const std::byte* at) { return std::to_integer<uint32_t>(*at); };
    switch (format)
    {
    case FORMAT_P8:
        return each(1, [&](auto* at) { return FromPalette(palette, byte(at)); });
    case FORMAT_X1R5G5B5:
        return each(2, [&](auto* at) { return From555(word(at), 255); });
    case FORMAT_A1R5G5B5:
        return each(2, [&](auto* at) { return From555(word(at), word(at) & 0x8000 ? 255 : 0); });
    case FORMAT_R5G6B5:
        return each(2, [&](auto* at) { return From565(word(at)); });
    case FORMAT_A4R4G4B4:
        return each(2, [&](auto* at) { return From4444(word(at)); });
    case FORMAT_R8G8B8:
        return each(3, [&](auto* at) { return Pack(255, byte(at + 2), byte(at + 1), byte(at)); });
    case FORMAT_X8R8G8B8:
        return each(4, [](auto* at) { return Load<uint32_t>(at) | 0xFF000000; });
    case FORMAT_A8R8G8B8:
        return each(4, [](auto* at) { return Load<uint32_t>(at); });
    case FORMAT_A8:
        return each(1, [&](auto* at) { return byte(at) << 24; });
    default:
        return false;
    }
}

bool HasWayFromArgb(int format)
{
    return (format >= FORMAT_P8 && format <= FORMAT_X8R8G8B8) ||
           (format >= FORMAT_A1R5G5B5 && format <= FORMAT_A8);
}

void RowFromArgb(std::span<const uint32_t> argb, int format, std::byte* row)
{
    switch (format)
    {
    case FORMAT_P8:
        return Store<uint8_t>(argb, row, [](uint32_t c) { return c >> 8; });
    case FORMAT_X1R5G5B5:
        return Store<uint16_t>(argb, row, To555);
    case FORMAT_A1R5G5B5:
        return Store<uint16_t>(argb, row, [](uint32_t c) { return To555(c) | (c >> 16 & 0x8000); });
    case FORMAT_R5G6B5:
        return Store<uint16_t>(argb, row, To565);
    case FORMAT_A4R4G4B4:
        return Store<uint16_t>(argb, row, To4444);
    case FORMAT_A8:
        return Store<uint8_t>(argb, row, [](uint32_t c) { return c >> 24; });
    case FORMAT_R8G8B8:
        for (uint32_t colour : argb)
        {
            std::memcpy(row, &colour, 3);
            row += 3;
        }
        return;
    default:
        std::memcpy(row, argb.data(), argb.size_bytes());
    }
}

std::vector<uint32_t> DecodeBlocks(const std::byte* blocks, int format, int width, int height)
{
    std::vector<uint32_t> argb(static_cast<size_t>(width) * height);
    const bool hasAlpha = format != FORMAT_DXT1;
    for (int y = 0; y < height; y += 4)
        for (int x = 0; x < width; x += 4)
        {
            uint32_t pixels[16];
            DecodeColours(blocks + (hasAlpha ? 8 : 0), !hasAlpha, pixels);
            if (format == FORMAT_DXT2 || format == FORMAT_DXT3)
                DecodeWrittenAlpha(blocks, pixels);
            else if (hasAlpha)
                DecodeMixedAlpha(blocks, pixels);
            blocks += hasAlpha ? 16 : 8;
            const int columns = std::min(4, width - x);
            for (int row = 0; row < std::min(4, height - y); ++row)
                std::copy_n(pixels + row * 4, columns, &argb[static_cast<size_t>(y + row) * width + x]);
        }
    return argb;
}

std::vector<uint32_t> ScaleArgb(std::span<const uint32_t> argb, int width, int height, int newWidth,
                                int newHeight)
{
    if (width == newWidth && height == newHeight)
        return {argb.begin(), argb.end()};
    const std::vector<Cover> columns = CoversOf(width, newWidth), rows = CoversOf(height, newHeight);
    const float share = static_cast<float>(newWidth) * newHeight / (static_cast<float>(width) * height);
    std::vector<uint32_t> result;
    result.reserve(static_cast<size_t>(newWidth) * newHeight);
    for (const Cover& row : rows)
        for (const Cover& column : columns)
        {
            float sums[4] = {};
            for (int y = row.first; y <= row.last; ++y)
                for (int x = column.first; x <= column.last; ++x)
                {
                    const float weight = Weight(row, y) * Weight(column, x) * share;
                    const uint32_t colour = argb[static_cast<size_t>(y) * width + x];
                    for (int i = 0; i < 4; ++i)
                        sums[i] += weight * (colour >> (8 * i) & 255);
                }
            uint32_t mean = 0;
            for (int i = 0; i < 4; ++i)
                mean |= std::min(255u, static_cast<uint32_t>(sums[i] + 0.5f)) << (8 * i);
            result.push_back(mean);
        }
    return result;
}
