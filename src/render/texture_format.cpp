#include "render/texture_format.h"

#include "platform/gl_texture.h"
#include "render/image.h"

#include <algorithm>
#include <vector>

using platform::TextureStorage;

namespace
{
constexpr int kCompressed = 0x100; // only when compression is allowed
constexpr int kWide = 0x200;       // only when 32 bits are allowed

struct Preferences
{
    int source;
    std::vector<int> formats;
};

const Preferences kPreferences[] = {
    {2, {11 | kCompressed, 13 | kCompressed, 15 | kCompressed, 4, 3, 16, 17, 6, 5, 18}},
    {4, {11 | kCompressed, 13 | kCompressed, 15 | kCompressed, 4, 3, 16, 17, 6, 5, 18}},
    {11, {11, 13, 15, 4, 3, 16, 17, 6, 5, 18}},
    {3, {11 | kCompressed, 13 | kCompressed, 15 | kCompressed, 3, 16, 4, 17, 6, 5, 18}},
    {5,
     {11 | kCompressed, 13 | kCompressed, 15 | kCompressed, 6 | kWide, 5 | kWide, 18 | kWide, 4, 3, 16, 17}},
    {6,
     {11 | kCompressed, 13 | kCompressed, 15 | kCompressed, 6 | kWide, 5 | kWide, 18 | kWide, 4, 3, 16, 17}},
    {13, {13, 15, 17, 18, 16, 4, 3, 6, 5}},
    {15, {15, 13, 17, 18, 16, 4, 3, 6, 5}},
    {16, {11 | kCompressed, 13 | kCompressed, 15 | kCompressed, 16, 17, 18, 3, 4, 6 | kWide, 5 | kWide}},
    {17, {13 | kCompressed, 15 | kCompressed, 17, 18, 16, 3, 4, 6, 5}},
    {18, {13 | kCompressed, 15 | kCompressed, 18 | kWide, 17, 16, 6 | kWide, 5 | kWide, 3, 4}},
    {19, {19, 13 | kCompressed, 15 | kCompressed, 18 | kWide, 17, 16}},
};

// R8G8B8 is missing on purpose: callers have no converter for it.
bool IsTexture(int format)
{
    return format == 3 || format == 4 || format == 6 || (format >= 11 && format <= 19);
}

bool IsRenderTarget(int format)
{
    return IsTexture(format) && !IsBlockFormat(format) && format != FORMAT_A8;
}
} // namespace

int RowBytes(int format, int width)
{
    if (IsBlockFormat(format))
        return (width + 3) / 4 * (format == FORMAT_DXT1 ? 8 : 16);
    return width * Image::BytesPerPixel(format);
}

int RowCount(int format, int height)
{
    return IsBlockFormat(format) ? (height + 3) / 4 : height;
}

int LevelsOfFullChain(int width, int height)
{
    int levels = 1;
    for (int size = std::max(width, height); size > 1; size /= 2)
        ++levels;
    return levels;
}

TextureStorage StorageOf(int format, bool keepsBlocks)
{
    switch (FormatInMemory(format, keepsBlocks))
    {
    case FORMAT_X1R5G5B5:
        return TextureStorage::Xrgb1555;
    case FORMAT_R5G6B5:
        return TextureStorage::Rgb565;
    case FORMAT_X8R8G8B8:
        return TextureStorage::Xrgb8888;
    case FORMAT_DXT1:
        return TextureStorage::Dxt1;
    case FORMAT_DXT2:
    case FORMAT_DXT3:
        return TextureStorage::Dxt3;
    case FORMAT_DXT4:
    case FORMAT_DXT5:
        return TextureStorage::Dxt5;
    case FORMAT_A1R5G5B5:
        return TextureStorage::Argb1555;
    case FORMAT_A4R4G4B4:
        return TextureStorage::Argb4444;
    case FORMAT_A8:
        return TextureStorage::Alpha8;
    default:
        return TextureStorage::Argb8888;
    }
}

int FormatInMemory(int format, bool keepsBlocks)
{
    return IsBlockFormat(format) && !keepsBlocks ? FORMAT_A8R8G8B8 : format;
}

int ChooseTextureFormat(int source, uint32_t usage, uint32_t flags)
{
    const bool mayCompress =
        (flags & TEXTURE_COMPRESSED) != 0 || (flags & (TEXTURE_32_BIT | TEXTURE_UNCOMPRESSED)) == 0;
    const bool mayBeWide = (flags & TEXTURE_32_BIT) != 0;
    const auto isSupported = (usage & USAGE_RENDER_TARGET) != 0 ? IsRenderTarget : IsTexture;
    const auto* row = std::find_if(std::begin(kPreferences), std::end(kPreferences),
                                   [&](const Preferences& p) { return p.source == source; });
    if (row == std::end(kPreferences))
        return FORMAT_NONE;
    for (int entry : row->formats)
    {
        const int format = entry & 0xFF;
        const bool isAllowed = (mayCompress || !(entry & kCompressed)) && (mayBeWide || !(entry & kWide));
        if (isAllowed && isSupported(format))
            return format;
    }
    return FORMAT_NONE;
}
