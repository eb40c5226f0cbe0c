#pragma once

#include "core/byte_reader.h"

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

// An image in memory, top row first. Its format is a `TextureFormat`, or a mask with one bit per pixel.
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
    // On failure the image is left without pixels: the file is damaged or of an unsupported kind.
    bool LoadTGA(const std::string& fileName);
    bool LoadTGAFromMemory(ByteView tga);

    // Empty if the format cannot be converted.
    std::vector<uint32_t> ToARGB32() const;
    void Convert(int format);
    // Bilinear. Format -1 keeps the current one.
    void Resize(int width, int height, int format = -1);
    // Does nothing if the formats differ.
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
