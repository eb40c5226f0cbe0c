#include "writers/tga_writer.h"

#include <algorithm>
#include <cassert>

namespace
{
constexpr size_t kHeaderSize = 18;
constexpr uint8_t kTrueColour = 2;
constexpr uint8_t kTopRowFirst = 0x20;
} // namespace

Bytes WriteTga(int width, int height, std::span<const uint32_t> argb)
{
    assert(argb.size() == static_cast<size_t>(width) * height);
    const bool opaque = std::all_of(argb.begin(), argb.end(), [](uint32_t c) { return c >> 24 == 0xFF; });
    const int bytesPerPixel = opaque ? 3 : 4;

    Bytes file(kHeaderSize);
    const auto put = [&](size_t at, int value) { file[at] = static_cast<std::byte>(value); };
    put(2, kTrueColour);
    put(12, width);
    put(13, width >> 8);
    put(14, height);
    put(15, height >> 8);
    put(16, bytesPerPixel * 8);
    put(17, kTopRowFirst | (opaque ? 0 : 8)); // the low bits are the number of alpha bits

    file.reserve(kHeaderSize + argb.size() * bytesPerPixel);
    for (uint32_t colour : argb)
        for (int i = 0; i < bytesPerPixel; ++i)
            file.push_back(static_cast<std::byte>(colour >> (8 * i))); // blue comes first
    return file;
}
