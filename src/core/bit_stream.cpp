#include "core/bit_stream.h"

#include <algorithm>

namespace
{
// A mask for the highest bits of a byte.
uint8_t TopMask(uint32_t bits)
{
    return static_cast<uint8_t>(0xFF00u >> bits);
}
} // namespace

void BitStream::PutByte(uint8_t byte, uint32_t bits)
{
    const uint32_t shift = writePosition % 8, first = writePosition / 8;
    // The bits may span two bytes, so this shifts them into 16 bits and splits those.
    const uint16_t mask = static_cast<uint16_t>(TopMask(bits) << 8 >> shift);
    const uint16_t value = static_cast<uint16_t>(byte << 8 >> shift) & mask;
    const uint32_t end = std::min<uint32_t>((writePosition + bits + 7) / 8, buffer_.size());
    while (byteCount_ < end)
        buffer_[byteCount_++] = 0;
    for (uint32_t i = 0; i < 2; ++i)
    {
        const uint8_t part = static_cast<uint8_t>(mask >> (8 - 8 * i));
        if (part != 0 && first + i < buffer_.size())
            buffer_[first + i] = (buffer_[first + i] & ~part) | static_cast<uint8_t>(value >> (8 - 8 * i));
    }
    writePosition += bits;
}

uint8_t BitStream::GetByte(uint32_t bits)
{
    const uint32_t shift = readPosition % 8, first = readPosition / 8;
    const uint32_t high = first < buffer_.size() ? buffer_[first] : 0;
    const uint32_t low = first + 1 < buffer_.size() ? buffer_[first + 1] : 0;
    readPosition += bits;
    return static_cast<uint8_t>((high << 8 | low) << shift >> 8) & TopMask(bits);
}

void BitStream::WriteBits(const uint8_t* source, uint32_t bits)
{
    for (; bits >= 8; bits -= 8)
        PutByte(*source++, 8);
    if (bits > 0)
        PutByte(*source, bits);
}

void BitStream::ReadBits(uint8_t* destination, uint32_t bits)
{
    for (; bits >= 8; bits -= 8)
        *destination++ = GetByte(8);
    if (bits > 0)
        *destination = (*destination & ~TopMask(bits)) | GetByte(bits);
}

void BitStream::WriteUnsigned(uint32_t value, int bits)
{
    for (; bits >= 8; bits -= 8, value >>= 8)
        PutByte(static_cast<uint8_t>(value), 8);
    if (bits > 0)
        PutByte(static_cast<uint8_t>(value << (8 - bits)), bits);
}

uint32_t BitStream::ReadUnsigned(int bits)
{
    uint32_t value = 0;
    int shift = 0;
    for (; bits >= 8; bits -= 8, shift += 8)
        value |= static_cast<uint32_t>(GetByte(8)) << shift;
    if (bits > 0)
        value |= static_cast<uint32_t>(GetByte(bits) >> (8 - bits)) << shift;
    return value;
}

int32_t BitStream::ReadSigned(int bits)
{
    const int unused = 32 - bits;
    return static_cast<int32_t>(ReadUnsigned(bits) << unused) >> unused;
}
