#include "replay/key_channels.h"

#include "core/maths.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdlib>

namespace
{
// How a number is coded, after the bit that says whether its channel stores changes.
enum Choice : uint32_t
{
    WHOLE,
    UNCHANGED,
    FIRST_CHANGE,
};
constexpr int kChoiceBits = 4, kChoiceBitsOfWhole = 2;
constexpr float kFace = 1022.0f; // the sum of the three coordinates on a face

uint32_t TopStep(const NumberFormat& format)
{
    return (1u << format.bits) - 1;
}

// A quaternion as the four numbers of its channel, and back.
std::array<float, 4> Fold(const float* q)
{
    const float sum = std::fabs(q[0]) + std::fabs(q[1]) + std::fabs(q[2]);
    const float scale = sum > 0.0f ? kFace / sum : 0.0f;
    const int signs = std::signbit(q[0]) | std::signbit(q[1]) << 1 | std::signbit(q[2]) << 2;
    return {std::fabs(q[0]) * scale, std::fabs(q[1]) * scale, static_cast<float>(signs), q[3]};
}

void Unfold(const std::array<float, 4>& folded, float* q)
{
    const auto& [a, b, signs, scalar] = folded;
    const Vector3 onFace{a, b, kFace - a - b};
    const Vector3 axis = onFace * (std::sqrt(std::max(1.0f - scalar * scalar, 0.0f)) / Length(onFace));
    for (int i = 0; i < 3; ++i)
        q[i] = static_cast<int>(signs) >> i & 1 ? -axis[i] : axis[i];
    q[3] = scalar;
}
} // namespace

KeyChannels::KeyChannels(std::span<const ChannelFormat> formats)
{
    for (const ChannelFormat& format : formats)
    {
        Channel channel{format.isRotation, format.size, {}};
        for (int i = 0; i < format.size; ++i)
            channel.numbers[i].format = format.numbers[i];
        channels_.insert(channels_.end(), format.repeats, channel);
    }
}

void KeyChannels::Reset()
{
    for (Channel& channel : channels_)
        for (Number& number : channel.Used())
            number.isFirst = true;
}

void KeyChannels::Write(BitStream& stream, std::span<const float> key)
{
    const float* values = key.data();
    for (Channel& channel : channels_)
    {
        channel.Write(stream, values);
        values += channel.size;
    }
}

void KeyChannels::Read(BitStream& stream, std::span<float> key)
{
    float* values = key.data();
    for (Channel& channel : channels_)
    {
        channel.Read(stream, values);
        values += channel.size;
    }
}

void KeyChannels::Channel::Write(BitStream& stream, const float* values)
{
    std::array<float, 4> folded;
    if (isRotation)
    {
        folded = Fold(values);
        values = folded.data();
    }
    int cost = 0, whole = 0;
    for (Number& number : Used())
    {
        number.Set(*values++);
        cost += number.Cost();
        whole += number.format.counts;
    }
    const bool hasChanges = cost < whole;
    stream.WriteUnsigned(hasChanges, 1);
    for (Number& number : Used())
    {
        number.isFirst |= !hasChanges;
        number.Write(stream);
    }
}

void KeyChannels::Channel::Read(BitStream& stream, float* values)
{
    const bool hasChanges = stream.ReadUnsigned(1);
    std::array<float, 4> read{};
    for (int i = 0; i < size; ++i)
    {
        numbers[i].isFirst |= !hasChanges;
        numbers[i].Read(stream);
        read[i] = numbers[i].Get();
    }
    if (isRotation)
        Unfold(read, values);
    else
        std::copy_n(read.begin(), size, values);
}

void KeyChannels::Number::Set(float value)
{
    const double top = TopStep(format);
    const double place = (double{value} - format.min) / (double{format.max} - format.min) * top;
    // NaN becomes 0.
    const uint32_t now = place > 0.0 ? static_cast<uint32_t>(std::nearbyint(std::min(place, top))) : 0;

    change = static_cast<int32_t>(now - step);
    step = now;
    if (format.IsAlwaysWhole() || isFirst)
        choice = WHOLE;
    else if (change == 0)
        choice = UNCHANGED;
    else
    {
        const int needed = 1 + std::bit_width(static_cast<uint32_t>(std::abs(change)));
        const auto fitting =
            std::ranges::find_if(format.changeBits, [needed](int bits) { return bits >= needed; });
        choice = fitting == format.changeBits.end()
                     ? uint32_t{WHOLE}
                     : FIRST_CHANGE + static_cast<uint32_t>(fitting - format.changeBits.begin());
    }
}

float KeyChannels::Number::Get() const
{
    const double share = static_cast<double>(step) / TopStep(format);
    return static_cast<float>(format.min + share * (double{format.max} - format.min));
}

int KeyChannels::Number::Cost() const
{
    const int choiceBits = format.IsAlwaysWhole() ? kChoiceBitsOfWhole : kChoiceBits;
    if (choice == WHOLE)
        return choiceBits + format.counts;
    return choice == UNCHANGED ? choiceBits : choiceBits + format.changeBits[choice - FIRST_CHANGE];
}

void KeyChannels::Number::Write(BitStream& stream)
{
    const bool isPlain = format.IsAlwaysWhole() || isFirst;
    isFirst = false;
    if (!isPlain)
        stream.WriteUnsigned(choice, kChoiceBits);
    if (isPlain || choice == WHOLE)
        stream.WriteUnsigned(step, format.bits);
    else if (choice >= FIRST_CHANGE)
        stream.WriteSigned(change, format.changeBits[choice - FIRST_CHANGE]);
}

void KeyChannels::Number::Read(BitStream& stream)
{
    const bool isPlain = format.IsAlwaysWhole() || isFirst;
    isFirst = false;
    choice = isPlain ? uint32_t{WHOLE} : stream.ReadUnsigned(kChoiceBits);
    if (choice == WHOLE)
        step = stream.ReadUnsigned(format.bits);
    else if (choice >= FIRST_CHANGE && choice - FIRST_CHANGE < format.changeBits.size())
    {
        // A damaged stream may lead out of range.
        const int64_t to = int64_t{step} + stream.ReadSigned(format.changeBits[choice - FIRST_CHANGE]);
        step = static_cast<uint32_t>(std::clamp<int64_t>(to, 0, TopStep(format)));
    }
}
