#include "render/bmp.h"

#include <cstring>

namespace
{
struct BmpHeader
{
    char magic[2] = {'B', 'M'};
    uint32_t fileSize = 0;
    uint32_t reserved = 0;
    uint32_t pixelOffset = 54;
    uint32_t infoSize = 40;
    int32_t width = 0;
    int32_t height = 0;
    uint16_t planes = 1;
    uint16_t bits = 24;
    uint32_t compression = 0;
    uint32_t pixelBytes = 0;
    int32_t dotsPerMetre[2] = {2835, 2835};
    uint32_t colours[2] = {};
} __attribute__((packed));
static_assert(sizeof(BmpHeader) == 54);
} // namespace

Bytes EncodeBmp(int width, int height, std::span<const uint32_t> argb)
{
    const size_t pitch = (static_cast<size_t>(width) * 3 + 3) / 4 * 4;
    BmpHeader header;
    header.width = width;
    header.height = height;
    header.pixelBytes = static_cast<uint32_t>(pitch * height);
    header.fileSize = static_cast<uint32_t>(sizeof header + header.pixelBytes);

    Bytes file(header.fileSize);
    std::memcpy(file.data(), &header, sizeof header);
    for (int y = 0; y < height; ++y)
    {
        // The bottom row comes first in the file.
        std::byte* target = file.data() + sizeof header + pitch * (height - 1 - y);
        for (int x = 0; x < width; ++x)
            std::memcpy(target + x * 3, &argb[static_cast<size_t>(y) * width + x], 3);
    }
    return file;
}
