#include "app/palette.h"

#include "core/file.h"
#include "render/screen.h"

#include <array>

namespace
{
std::array<uint32_t, 256> palette;
}

void ReadPaletteFile(const std::string& path)
{
    const Bytes bytes = KCORE::File::ReadAll(path);
    ByteReader reader(bytes, path);
    for (uint32_t& colour : palette)
    {
        const auto channels = reader.Read<std::array<uint8_t, 3>>("colours");
        colour = 0xFF000000u | static_cast<uint32_t>(channels[0]) << 16 |
                 static_cast<uint32_t>(channels[1]) << 8 | channels[2];
    }
}

uint32_t GetPaletteColour(int index, float opacity)
{
    const bool exists = index >= 0 && index < static_cast<int>(palette.size());
    return WithAlpha(exists ? palette[index] : 0xFF000000, opacity);
}

uint32_t GetPlayerColour(int place)
{
    constexpr int kFirst = 64;
    // The second entry is for players who are out.
    return GetPaletteColour(kFirst + (place == 0 ? 0 : place + 1));
}
