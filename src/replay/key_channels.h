#pragma once

#include "core/bit_stream.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

// How a recording keeps one number: as one of 2^bits steps between two ends, and from key to
// key as a change of that step, in the fewest bits that hold it.
struct NumberFormat
{
    float min = 0.0f, max = 1.0f;
    uint8_t bits = 1;
    std::array<uint8_t, 6> changeBits{}; // to choose from, ascending; none: always written whole
    uint8_t counts = bits;               // how many bits it counts for, where whole and change compete

    bool IsAlwaysWhole() const { return changeBits[0] == 0; }
};

// Numbers that are written together: one alone, a vector's three, or a rotation.
struct ChannelFormat
{
    int repeats = 1;
    bool isRotation = false; // four floats, which become the four numbers of `RotationFormat`
    int size = 1;
    std::array<NumberFormat, 4> numbers{};
};

constexpr ChannelFormat Numbers(const NumberFormat& number, int repeats = 1)
{
    return {repeats, false, 1, {number}};
}
constexpr ChannelFormat Vector(const NumberFormat& x, const NumberFormat& y, const NumberFormat& z,
                               int repeats = 1)
{
    return {repeats, false, 3, {x, y, z}};
}
// An axis and the scalar part. The axis is where it meets an octahedron: two coordinates on one of
// its faces, and the three signs that name the face.
constexpr ChannelFormat Rotation(const std::array<uint8_t, 6>& coordinateChanges, const NumberFormat& scalar,
                                 int repeats = 1)
{
    constexpr uint8_t kCoordinateCounts = 24, kSignsCount = 1;
    const NumberFormat coordinate{0, 1023, 10, coordinateChanges, kCoordinateCounts};
    return {repeats, true, 4, {coordinate, coordinate, {0, 7, 3, {}, kSignsCount}, scalar}};
}

// Writes keys of many numbers into a stream, and reads them back. Both sides remember the key
// before, so a stream is read from its start with the channels that wrote it, or new ones.
class KeyChannels
{
public:
    explicit KeyChannels(std::span<const ChannelFormat> formats);

    void Reset(); // the next key is the first
    // The floats stand in the order of the formats.
    void Write(BitStream& stream, std::span<const float> key);
    void Read(BitStream& stream, std::span<float> key);

private:
    struct Number
    {
        void Set(float value);
        float Get() const;
        void Write(BitStream& stream);
        void Read(BitStream& stream);
        int Cost() const;

        NumberFormat format;
        bool isFirst = true; // what was before does not count
        uint32_t step = 0;   // where it stands between its ends
        int32_t change = 0;  // since the key before
        uint32_t choice = 0; // how it is written: whole, unchanged, or in the so-manieth of `changeBits`
    };

    struct Channel
    {
        std::span<Number> Used() { return {numbers.data(), static_cast<size_t>(size)}; }
        void Write(BitStream& stream, const float* values);
        void Read(BitStream& stream, float* values);

        bool isRotation;
        int size;
        std::array<Number, 4> numbers;
    };

    std::vector<Channel> channels_;
};
