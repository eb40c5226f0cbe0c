#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

// CRC-32 without the usual inversions before and after. To continue a checksum, pass the last result as
// `running`.
uint32_t Crc32Update(const void* data, size_t length, uint32_t running = 0);
inline uint32_t Crc32Update(std::string_view text)
{
    return Crc32Update(text.data(), text.size());
}

// A 16-byte device identifier as 32 hex digits, last byte first.
using Guid = std::array<uint8_t, 16>;
std::string GuidToHex(const Guid& guid);
Guid HexToGuid(std::string_view hex); // all zeros unless there are 32 characters
