#pragma once

#include "core/byte_reader.h"

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

// A picture in memory, top row first. Its format is one of the engine's numbers of
// `TextureFormat`, or a mask of one bit for each pixel.
class Image
{
public:
    static constexpr int kMask = 32;

    struct PaletteEntry
    {
        uint8_t blue = 0, green = 0, red = 0;
    };
    using Palette = std::array<PaletteEntry, 256>;

    static int BytesPerPixel(int format);

    Image() = default;
    Image(int width, int height, int format) { Create(width, height, format); }

    void Create(int width, int height, int format);
    // False leaves an image without pixels: a kind of file that is not read, or a broken one.
    bool LoadTGA(const std::string& fileName);
    bool LoadTGAFromMemory(ByteView tga);

    // Empty when the format has no way there.
    std::vector<uint32_t> ToARGB32() const;
    void Convert(int format);
    // Bilinear. Format -1 keeps the one it has.
    void Resize(int width, int height, int format = -1);
    // Nothing when the formats differ.
    static void CopyRect(const Image& source, int rows, Image& destination, int destinationX,
                         int destinationY, int sourceX, int sourceY, int width);

    std::byte* Row(int y) { return pixels.data() + static_cast<size_t>(y) * pitch; }
    const std::byte* Row(int y) const { return pixels.data() + static_cast<size_t>(y) * pitch; }

    int width = 0;
    int height = 0;
    int pitch = 0; // bytes per row
    int bitsPerPixel = 0;
    int bytesPerPixel = 0;
    int format = 0;
    std::vector<std::byte> pixels;
    std::optional<Palette> palette;
};
