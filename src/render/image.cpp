#include "render/image.h"

#include "core/file.h"
#include "render/pixels.h"
#include "render/texture.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>

namespace
{
int BitsPerPixel(int format)
{
    return format == Image::kMask ? 1 : 8 * Image::BytesPerPixel(format);
}

// Sets the bit of each pixel that is more than half opaque.
void WriteMaskRow(std::span<const uint32_t> argb, std::byte* row)
{
    for (size_t x = 0; x < argb.size(); ++x)
        if (argb[x] >> 31 != 0)
            row[x / 8] |= static_cast<std::byte>(1 << (x & 7));
}

Image::Palette GreyPalette()
{
    Image::Palette palette;
    for (int i = 0; i < 256; ++i)
        palette[i] = {static_cast<uint8_t>(i), static_cast<uint8_t>(i), static_cast<uint8_t>(i)};
    return palette;
}

// Where a row or column of the result lies between two of the source. Positions are in 1/65536.
struct Sample
{
    int first, second;
    float share; // weight of the second one
};

Sample SampleAt(uint32_t position, int size)
{
    const int first = position >> 16;
    return {first, std::min(first + 1, size - 1), (position & 0xFFFF) / 65536.0f};
}
} // namespace

int Image::BytesPerPixel(int format)
{
    switch (format)
    {
    case 3:
    case 4:
    case 7:
    case 8:
    case 16:
    case 17:
        return 2;
    case 5:
        return 3;
    case 6:
    case 9:
    case 10:
    case 18:
        return 4;
    default:
        return 1;
    }
}

void Image::Create(int newWidth, int newHeight, int newFormat)
{
    *this = Image();
    width = newWidth;
    height = newHeight;
    format = newFormat;
    bytesPerPixel = BytesPerPixel(format);
    bitsPerPixel = BitsPerPixel(format);
    pitch = (bitsPerPixel * width + 7) / 8;
    pixels.resize(static_cast<size_t>(std::max(0, pitch)) * std::max(0, height));
}

std::vector<uint32_t> Image::ToARGB32() const
{
    if (pixels.empty())
        return {};
    std::vector<uint32_t> argb(static_cast<size_t>(width) * height);
    const uint8_t* colours = palette ? &(*palette)[0].blue : nullptr;
    for (int y = 0; y < height; ++y)
        if (!RowToArgb(Row(y), format, colours,
                       std::span(argb).subspan(static_cast<size_t>(y) * width, width)))
            return {};
    return argb;
}

void Image::Convert(int newFormat)
{
    if (newFormat == format || pixels.empty())
        return;
    const bool isMask = newFormat == kMask;
    if (!isMask && !HasWayFromArgb(newFormat))
        newFormat = FORMAT_X8R8G8B8;
    Image converted(width, height, newFormat);
    std::vector<uint32_t> row(width);
    const uint8_t* colours = palette ? &(*palette)[0].blue : nullptr;
    for (int y = 0; y < height; ++y)
    {
        if (!RowToArgb(Row(y), format, colours, row))
            return;
        if (isMask)
            WriteMaskRow(row, converted.Row(y));
        else
            RowFromArgb(row, newFormat, converted.Row(y));
    }
    if (newFormat == FORMAT_P8)
        converted.palette = GreyPalette();
    *this = std::move(converted);
}

void Image::Resize(int newWidth, int newHeight, int newFormat)
{
    if (newWidth == width && newHeight == height)
        return;
    const int wanted = newFormat == -1 ? format : newFormat;
    const std::vector<uint32_t> source = ToARGB32();
    if (source.empty())
        return;
    const int oldWidth = width, oldHeight = height;
    Create(newWidth, newHeight, FORMAT_A8R8G8B8);
    for (int i = 0; i < newHeight; ++i)
    {
        const Sample row = SampleAt((oldHeight - 1) * (i * 65536u / std::max(newHeight - 1, 1)), oldHeight);
        for (int j = 0; j < newWidth; ++j)
        {
            const Sample column =
                SampleAt((j * 65536u / std::max(newWidth - 1, 1)) * (oldWidth - 1), oldWidth);
            const auto at = [&](int y, int x, int shift)
            { return static_cast<float>(source[static_cast<size_t>(y) * oldWidth + x] >> shift & 255); };
            uint32_t colour = 0;
            for (int shift = 0; shift < 32; shift += 8)
            {
                const float upper = at(row.first, column.first, shift) * (1.0f - column.share) +
                                    at(row.first, column.second, shift) * column.share;
                const float lower = at(row.second, column.first, shift) * (1.0f - column.share) +
                                    at(row.second, column.second, shift) * column.share;
                // Adds half before rounding to even, so an exact odd value ends up one higher.
                const float value = std::nearbyint(upper * (1.0f - row.share) + lower * row.share + 0.5f);
                colour |= static_cast<uint32_t>(std::clamp(value, 0.0f, 255.0f)) << shift;
            }
            std::memcpy(Row(i) + j * sizeof colour, &colour, sizeof colour);
        }
    }
    Convert(wanted);
}

void Image::CopyRect(const Image& source, int rows, Image& destination, int destinationX, int destinationY,
                     int sourceX, int sourceY, int width)
{
    if (source.format != destination.format)
        return;
    const int bytes = destination.bytesPerPixel;
    for (int row = 0; row < rows; ++row)
        std::memcpy(destination.Row(destinationY + row) + destinationX * bytes,
                    source.Row(sourceY + row) + sourceX * bytes, static_cast<size_t>(width) * bytes);
}

bool Image::LoadTGA(const std::string& fileName)
{
    const bool isRead = LoadTGAFromMemory(KCORE::File::ReadAll(fileName));
    if (!isRead)
        std::fprintf(stderr, "%s: expected a complete TGA image with a palette or in true colour\n",
                     fileName.c_str());
    return isRead;
}
