#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

// CRC-32 without the usual inversions before and after. Calls may be chained: give
// the last result as the running value.
uint32_t Crc32Update(const void* data, size_t length, uint32_t running = 0);
inline uint32_t Crc32Update(std::string_view text)
{
    return Crc32Update(text.data(), text.size());
}

// The 16 bytes of a device's identifier as 32 digits, the last byte first.
using Guid = std::array<uint8_t, 16>;
std::string GuidToHex(const Guid& guid);
Guid HexToGuid(std::string_view hex); // all zero when there are not 32 characters
