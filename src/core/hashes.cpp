#include "core/hashes.h"

#include <zlib.h>

uint32_t Crc32Update(const void* data, size_t length, uint32_t running)
{
    return ~static_cast<uint32_t>(crc32_z(~running, static_cast<const Bytef*>(data), length));
}

std::string GuidToHex(const Guid& guid)
{
    static constexpr char kDigits[] = "0123456789abcdef";
    std::string text;
    for (size_t i = guid.size(); i-- > 0;)
    {
        text += kDigits[guid[i] >> 4];
        text += kDigits[guid[i] & 15];
    }
    return text;
}

Guid HexToGuid(std::string_view hex)
{
    Guid guid{};
    if (hex.size() < 2 * guid.size())
        return guid;
    const auto digit = [](char c)
    {
        const char lower = static_cast<char>(c | 0x20);
        return lower >= 'a' && lower <= 'f' ? lower - 'a' + 10 : c - '0';
    };
    for (size_t i = 0; i < guid.size(); ++i)
    {
        const size_t at = 2 * (guid.size() - 1 - i);
        guid[i] = static_cast<uint8_t>(digit(hex[at]) << 4 | digit(hex[at + 1]));
    }
    return guid;
}
