#pragma once

#include <cstdint>
#include <span>

// Packs values of any number of bits, filling each byte from its highest bit. Past the end of the buffer,
// reads return 0 and writes are dropped.
class BitStream
{
public:
    BitStream() = default;
    explicit BitStream(std::span<uint8_t> buffer) : buffer_(buffer) {}

    void ReadBits(uint8_t* destination, uint32_t bits);
    // No caller in the game.
    void WriteBits(const uint8_t* source, uint32_t bits);

    // `bits` is 1 to 32.
    void WriteUnsigned(uint32_t value, int bits);
    void WriteSigned(int32_t value, int bits) { WriteUnsigned(static_cast<uint32_t>(value), bits); }
    uint32_t ReadUnsigned(int bits);
    int32_t ReadSigned(int bits);

    uint32_t ByteCount() const { return byteCount_; }

    uint32_t writePosition = 0; // in bits
    uint32_t readPosition = 0;

private:
    void PutByte(uint8_t byte, uint32_t bits); // takes the highest bits of the byte
    uint8_t GetByte(uint32_t bits);            // returns them as the highest bits

    std::span<uint8_t> buffer_;
    uint32_t byteCount_ = 0;
};
