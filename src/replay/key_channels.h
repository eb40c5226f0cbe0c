#pragma once

#include "core/bit_stream.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

// How a recording stores a number: quantised to 2^bits steps between two limits, and from key to key as the
// change in steps, in as few bits as it fits.
struct NumberFormat
{
    float min = 0.0f, max = 1.0f;
    uint8_t bits = 1;
    std::array<uint8_t, 6> changeBits{}; // available sizes, ascending; none means always stored whole
    uint8_t counts = bits;               // its cost when a channel chooses between whole values and changes

    bool IsAlwaysWhole() const { return changeBits[0] == 0; }
};

// Numbers that are coded together: a single one, a vector's three, or a rotation.
struct ChannelFormat
{
    int repeats = 1;
    bool isRotation = false; // a quaternion, coded as the four numbers of Rotation()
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
// A quaternion's axis and scalar part. The axis is projected onto an octahedron: two coordinates on a face,
// and three signs that select the face.
constexpr ChannelFormat Rotation(const std::array<uint8_t, 6>& coordinateChanges, const NumberFormat& scalar,
                                 int repeats = 1)
{
    constexpr uint8_t kCoordinateCounts = 24, kSignsCount = 1;
    const NumberFormat coordinate{0, 1023, 10, coordinateChanges, kCoordinateCounts};
    return {repeats, true, 4, {coordinate, coordinate, {0, 7, 3, {}, kSignsCount}, scalar}};
}

// Encodes keys of many numbers into a stream, and decodes them. Both sides depend on the previous key, so
// read a stream from its start, with fresh or reset channels.
class KeyChannels
{
public:
    explicit KeyChannels(std::span<const ChannelFormat> formats);

    void Reset(); // the next key is the first one
    // The floats are in the order of the formats.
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
        bool isFirst = true; // no previous value
        uint32_t step = 0;   // quantised value
        int32_t change = 0;  // from the previous key
        uint32_t choice = 0; // how it is coded: whole, unchanged, or which of `changeBits`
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
