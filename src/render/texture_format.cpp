#include "render/texture_format.h"

#include "platform/gl_texture.h"
#include "render/image.h"

#include <algorithm>
#include <vector>

using platform::TextureStorage;

namespace
{
constexpr int kCompressed = 0x100; // only if compression is allowed
constexpr int kWide = 0x200;       // only if 32 bits are allowed

struct Preferences
{
    int source;
    std::vector<int> formats;
};

// Short names for the table below.
enum : int
{
    P8 = FORMAT_P8,
    X555 = FORMAT_X1R5G5B5,
    R565 = FORMAT_R5G6B5,
    R888 = FORMAT_R8G8B8,
    X888 = FORMAT_X8R8G8B8,
    DXT1 = FORMAT_DXT1,
    DXT3 = FORMAT_DXT3,
    DXT5 = FORMAT_DXT5,
    A1555 = FORMAT_A1R5G5B5,
    A4444 = FORMAT_A4R4G4B4,
    A8888 = FORMAT_A8R8G8B8,
    A8 = FORMAT_A8,
};

const Preferences kPreferences[] = {
    {P8,
     {DXT1 | kCompressed, DXT3 | kCompressed, DXT5 | kCompressed, R565, X555, A1555, A4444, X888, R888,
      A8888}},
    {R565,
     {DXT1 | kCompressed, DXT3 | kCompressed, DXT5 | kCompressed, R565, X555, A1555, A4444, X888, R888,
      A8888}},
    {DXT1, {DXT1, DXT3, DXT5, R565, X555, A1555, A4444, X888, R888, A8888}},
    {X555,
     {DXT1 | kCompressed, DXT3 | kCompressed, DXT5 | kCompressed, X555, A1555, R565, A4444, X888, R888,
      A8888}},
    {R888,
     {DXT1 | kCompressed, DXT3 | kCompressed, DXT5 | kCompressed, X888 | kWide, R888 | kWide, A8888 | kWide,
      R565, X555, A1555, A4444}},
    {X888,
     {DXT1 | kCompressed, DXT3 | kCompressed, DXT5 | kCompressed, X888 | kWide, R888 | kWide, A8888 | kWide,
      R565, X555, A1555, A4444}},
    {DXT3, {DXT3, DXT5, A4444, A8888, A1555, R565, X555, X888, R888}},
    {DXT5, {DXT5, DXT3, A4444, A8888, A1555, R565, X555, X888, R888}},
    {A1555,
     {DXT1 | kCompressed, DXT3 | kCompressed, DXT5 | kCompressed, A1555, A4444, A8888, X555, R565,
      X888 | kWide, R888 | kWide}},
    {A4444, {DXT3 | kCompressed, DXT5 | kCompressed, A4444, A8888, A1555, X555, R565, X888, R888}},
    {A8888,
     {DXT3 | kCompressed, DXT5 | kCompressed, A8888 | kWide, A4444, A1555, X888 | kWide, R888 | kWide, X555,
      R565}},
    {A8, {A8, DXT3 | kCompressed, DXT5 | kCompressed, A8888 | kWide, A4444, A1555}},
};

// Without R8G8B8: callers cannot convert to it.
bool IsTexture(int format)
{
    return format == FORMAT_X1R5G5B5 || format == FORMAT_R5G6B5 || format == FORMAT_X8R8G8B8 ||
           (format >= FORMAT_DXT1 && format <= FORMAT_A8);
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
