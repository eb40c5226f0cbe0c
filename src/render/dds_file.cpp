#include "render/dds_file.h"

#include "render/texture_format.h"

#include <algorithm>
#include <cstring>

namespace
{
struct DdsHeader
{
    char magic[4];
    uint32_t size, flags, height, width, pitch, depth, levels;
    uint32_t reserved1[11];
    uint32_t formatSize, formatFlags;
    char fourCc[4];
    uint32_t bits, redMask, greenMask, blueMask, alphaMask;
    uint32_t caps[4];
    uint32_t reserved2;
};
static_assert(sizeof(DdsHeader) == 128);

constexpr uint32_t kHasAlpha = 0x1;
constexpr uint32_t kHasFourCc = 0x4;
constexpr uint32_t kCube = 0x200;
constexpr uint32_t kLargestSize = 16384;

int FormatOf(const DdsHeader& header)
{
    if ((header.formatFlags & kHasFourCc) != 0)
    {
        const bool isDxt = std::memcmp(header.fourCc, "DXT", 3) == 0;
        return isDxt && header.fourCc[3] >= '1' && header.fourCc[3] <= '5'
                   ? FORMAT_DXT1 + header.fourCc[3] - '1'
                   : FORMAT_NONE;
    }
    const bool hasAlpha = (header.formatFlags & kHasAlpha) != 0;
    switch (header.bits)
    {
    case 16:
        if (hasAlpha)
            return header.alphaMask == 0xF000 ? FORMAT_A4R4G4B4 : FORMAT_A1R5G5B5;
        return header.redMask == 0xF800 ? FORMAT_R5G6B5 : FORMAT_X1R5G5B5;
    case 24:
        return FORMAT_R8G8B8;
    case 32:
        return hasAlpha ? FORMAT_A8R8G8B8 : FORMAT_X8R8G8B8;
    default:
        return FORMAT_NONE;
    }
}
} // namespace

bool DdsFile::HasMagic(ByteView file)
{
    return file.size() >= 4 && std::memcmp(file.data(), "DDS ", 4) == 0;
}

std::optional<DdsFile> DdsFile::Read(ByteView file)
{
    DdsHeader header;
    if (!HasMagic(file) || file.size() < sizeof header)
        return std::nullopt;
    std::memcpy(&header, file.data(), sizeof header);
    const uint32_t longest = std::max(header.width, header.height);
    DdsFile dds;
    dds.format = FormatOf(header);
    if (header.width == 0 || header.height == 0 || longest > kLargestSize || header.levels > 32 ||
        dds.format == FORMAT_NONE)
        return std::nullopt;
    dds.width = static_cast<int>(header.width);
    dds.height = static_cast<int>(header.height);
    dds.levels = std::max(1, static_cast<int>(header.levels));
    dds.isCube = (header.caps[1] & kCube) != 0;
    dds.pixels_ = file.subspan(sizeof header);

    // Most programs write rows as they are, some pad them. Only the file's length tells which.
    const size_t faces = dds.isCube ? 6 : 1;
    dds.rowsAreWords_ = true;
    dds.rowsAreWords_ = dds.FaceBytes() * faces == dds.pixels_.size();
    if (dds.FaceBytes() * faces > dds.pixels_.size())
        return std::nullopt;
    return dds;
}

int DdsFile::LevelWidth(int level) const
{
    return std::max(1, width >> level);
}

int DdsFile::LevelHeight(int level) const
{
    return std::max(1, height >> level);
}

int DdsFile::Pitch(int level) const
{
    const int bytes = RowBytes(format, LevelWidth(level));
    return rowsAreWords_ ? (bytes + 3) & ~3 : bytes;
}

size_t DdsFile::LevelBytes(int level) const
{
    return static_cast<size_t>(Pitch(level)) * RowCount(format, LevelHeight(level));
}

size_t DdsFile::FaceBytes() const
{
    size_t bytes = 0;
    for (int level = 0; level < levels; ++level)
        bytes += LevelBytes(level);
    return bytes;
}

ByteView DdsFile::Level(int face, int level) const
{
    size_t offset = face * FaceBytes();
    for (int i = 0; i < level; ++i)
        offset += LevelBytes(i);
    return pixels_.subspan(offset, LevelBytes(level));
}
