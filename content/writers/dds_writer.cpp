#include "writers/dds_writer.h"

#include "writers/byte_writer.h"

#include <stb_dxt.h>

#include <algorithm>
#include <array>
#include <bit>
#include <cassert>

namespace
{
struct Picture
{
    int width, height;
    std::vector<uint32_t> argb;

    uint32_t At(int x, int y) const
    {
        return argb[static_cast<size_t>(std::min(y, height - 1)) * width + std::min(x, width - 1)];
    }
};

struct FormatWords
{
    uint32_t flags;
    char fourCc[4];
    uint32_t bits, red, green, blue, alpha;
};

FormatWords WordsOf(DdsFormat format)
{
    switch (format)
    {
    case DdsFormat::Dxt1:
        return {0x4, {'D', 'X', 'T', '1'}, 0, 0, 0, 0, 0};
    case DdsFormat::Dxt5:
        return {0x4, {'D', 'X', 'T', '5'}, 0, 0, 0, 0, 0};
    default:
        return {0x41, {}, 32, 0xFF0000, 0xFF00, 0xFF, 0xFF000000};
    }
}

// Averages 2 x 2 pixels into one.
Picture Halved(const Picture& picture)
{
    Picture half{std::max(1, picture.width / 2), std::max(1, picture.height / 2), {}};
    for (int y = 0; y < half.height; ++y)
        for (int x = 0; x < half.width; ++x)
        {
            uint32_t mean = 0;
            for (int shift = 0; shift < 32; shift += 8)
            {
                uint32_t sum = 2;
                for (int i = 0; i < 4; ++i)
                    sum += picture.At(2 * x + i % 2, 2 * y + i / 2) >> shift & 255;
                mean |= sum / 4 << shift;
            }
            half.argb.push_back(mean);
        }
    return half;
}

void WriteBlocks(ByteWriter& writer, const Picture& picture, bool hasAlpha)
{
    for (int y = 0; y < picture.height; y += 4)
        for (int x = 0; x < picture.width; x += 4)
        {
            unsigned char rgba[64], block[16];
            for (int i = 0; i < 16; ++i)
            {
                const uint32_t colour = picture.At(x + i % 4, y + i / 4);
                for (int c = 0; c < 4; ++c)
                    rgba[i * 4 + c] = colour >> (c < 3 ? 16 - 8 * c : 24);
            }
            stb_compress_dxt_block(block, rgba, hasAlpha, STB_DXT_HIGHQUAL);
            writer.WriteArray(std::span<const unsigned char>(block, hasAlpha ? 16 : 8));
        }
}

void WriteHeader(ByteWriter& writer, int width, int height, int levels, bool isCube, DdsFormat format)
{
    constexpr uint32_t hasSizeFormatAndLevels = 0x21007;
    constexpr uint32_t texture = 0x1000, isComplex = 0x8, hasLevels = 0x400000, allFaces = 0xFE00;
    writer.WriteText("DDS ");
    writer.Write(std::array<uint32_t, 7>{124, hasSizeFormatAndLevels, static_cast<uint32_t>(height),
                                         static_cast<uint32_t>(width), 0, 0, static_cast<uint32_t>(levels)});
    writer.Write(std::array<uint32_t, 11>{});
    writer.Write(uint32_t{32});
    writer.Write(WordsOf(format));
    writer.Write(std::array<uint32_t, 5>{texture | isComplex | hasLevels, isCube ? allFaces : 0});
}
} // namespace

Bytes WriteDds(int width, int height, const std::vector<std::vector<uint32_t>>& faces, DdsFormat format)
{
    assert(faces.size() == 1 || faces.size() == 6);
    const int levels = std::bit_width(static_cast<unsigned>(std::max(width, height)));
    ByteWriter writer;
    WriteHeader(writer, width, height, levels, faces.size() == 6, format);
    for (const std::vector<uint32_t>& face : faces)
    {
        Picture picture{width, height, face};
        for (int level = 0; level < levels; ++level)
        {
            if (format == DdsFormat::Argb)
                writer.WriteArray(std::span<const uint32_t>(picture.argb));
            else
                WriteBlocks(writer, picture, format == DdsFormat::Dxt5);
            picture = Halved(picture);
        }
    }
    return writer.Take();
}
