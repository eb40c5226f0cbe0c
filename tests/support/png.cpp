#include "support/png.h"

#include <zlib.h>

#include <string_view>

namespace
{
void AddWord(Bytes& bytes, uint32_t word)
{
    for (int shift = 24; shift >= 0; shift -= 8)
        bytes.push_back(static_cast<std::byte>(word >> shift));
}

void AddChunk(Bytes& file, std::string_view kind, const Bytes& content)
{
    AddWord(file, static_cast<uint32_t>(content.size()));
    const size_t begin = file.size();
    for (char c : kind)
        file.push_back(static_cast<std::byte>(c));
    file.insert(file.end(), content.begin(), content.end());
    const auto* checked = reinterpret_cast<const Bytef*>(file.data() + begin);
    AddWord(file, crc32(0, checked, static_cast<uInt>(file.size() - begin)));
}
} // namespace

Bytes EncodePng(int width, int height, std::span<const uint32_t> argb)
{
    Bytes rows;
    rows.reserve(argb.size() * 3 + height);
    for (size_t i = 0; i < argb.size(); ++i)
    {
        if (i % width == 0)
            rows.push_back({}); // the row's filter: none
        for (int shift : {16, 8, 0})
            rows.push_back(static_cast<std::byte>(argb[i] >> shift));
    }
    Bytes packed(compressBound(rows.size()));
    uLongf size = packed.size();
    compress2(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<Bytef*>(rows.data()),
              rows.size(), Z_BEST_SPEED);
    packed.resize(size);

    Bytes header;
    AddWord(header, width);
    AddWord(header, height);
    for (int value : {8, 2, 0, 0, 0}) // 8 bits, RGB, and the only compression, filter and interlace there are
        header.push_back(static_cast<std::byte>(value));

    Bytes file;
    for (char c : std::string_view("\x89PNG\r\n\x1A\n"))
        file.push_back(static_cast<std::byte>(c));
    AddChunk(file, "IHDR", header);
    AddChunk(file, "IDAT", packed);
    AddChunk(file, "IEND", {});
    return file;
}
