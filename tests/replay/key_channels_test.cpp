#include "replay/car_key_frame.h"
#include "replay/key_tape.h"
#include "replay/ragdoll_key_framer.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numeric>
#include <random>

namespace
{
// Values that mostly stay the same, sometimes creep and sometimes jump, even far out of range.
struct RandomKeys
{
    void Change(float& number, const NumberFormat& format)
    {
        constexpr float kSteps[] = {0, 0, 0, 1e-5f, 1e-3f, 0.02f, 0.3f, 3.0f};
        const float size = kSteps[random() % std::size(kSteps)] * (format.max - format.min);
        number += std::uniform_real_distribution<float>(-size, size)(random);
        if (random() % 50 == 0)
            number = std::numeric_limits<float>::quiet_NaN();
        else if (!std::isfinite(number))
            number = format.min;
    }

    template <typename Key> void Change(Key& key)
    {
        auto numbers = key.Numbers();
        float* number = numbers.data();
        for (const ChannelFormat& format : Key::Formats())
            for (int i = 0; i < format.repeats; ++i, number += format.size)
                if (format.isRotation)
                    Turn(number);
                else
                    for (int axis = 0; axis < format.size; ++axis)
                        Change(number[axis], format.numbers[axis]);
        EXPECT_EQ(number, numbers.data() + numbers.size()) << "the formats and the key's floats differ";
        key.SetNumbers(numbers);
        key.time += static_cast<int32_t>(random() % 300);
        for (size_t i = 0; i < key.marks.size(); ++i)
            key.marks[i] = random() % (1u << Key::kMarkBits[i]);
    }

    void Turn(float* q)
    {
        std::normal_distribution<float> normal;
        const float way = random() % 2 ? 0.01f : 1.0f;
        for (int i = 0; i < 4; ++i)
            q[i] += way * normal(random);
        const float length = std::sqrt(std::inner_product(q, q + 4, q, 0.0f));
        for (int i = 0; i < 4; ++i)
            q[i] /= length;
    }

    std::mt19937 random{1};
};

// The largest error of a recorded value.
float Step(const NumberFormat& format)
{
    return (format.max - format.min) / static_cast<float>((1u << format.bits) - 1);
}

template <typename Key> void ExpectRecorded(const Key& key, const Key& read)
{
    EXPECT_EQ(read.time, key.time);
    EXPECT_EQ(read.marks, key.marks);
    const auto wanted = key.Numbers(), found = read.Numbers();
    size_t at = 0;
    for (const ChannelFormat& format : Key::Formats())
        for (int i = 0; i < format.repeats; ++i, at += format.size)
            for (int axis = 0; axis < format.size; ++axis)
            {
                const float value = wanted[at + axis], got = found[at + axis];
                if (format.isRotation)
                {
                    ASSERT_NEAR(got, value, 0.002f) << "float " << at + axis;
                    continue;
                }
                const NumberFormat& number = format.numbers[axis];
                const float kept = std::isnan(value) ? number.min : std::clamp(value, number.min, number.max);
                ASSERT_NEAR(got, kept, 0.501f * Step(number) + 1e-4f) << "float " << at + axis;
            }
}
} // namespace

template <typename Key> class KeyTapeTest : public testing::Test
{
};
using KeyKinds = testing::Types<CarKeyFrame, RagdollKeyFrame>;
TYPED_TEST_SUITE(KeyTapeTest, KeyKinds);

TYPED_TEST(KeyTapeTest, GivesBackWhatItTook)
{
    using Key = TypeParam;
    KeyTape<Key>::room.Reserve(2, 1'000'000);
    KeyTape<Key> tape, copy;
    tape.Clear();
    RandomKeys keys;
    std::vector<Key> written(1, Key{});
    for (int i = 0; i < 1000; ++i)
    {
        Key key = written.back();
        keys.Change(key);
        ASSERT_TRUE(tape.Append(key));
        written.push_back(key);
    }

    copy.Clear();
    typename KeyTape<Key>::Reader reader(tape);
    std::vector<Key> all;
    Key read;
    for (int i = 1; i <= 1000; ++i)
    {
        ASSERT_TRUE(reader.Next(read)) << i;
        ExpectRecorded(written[i], read);
        if (testing::Test::HasFatalFailure())
            FAIL() << "key " << i;
        copy.Append(read);
        all.push_back(read);
    }
    EXPECT_FALSE(reader.Next(read));

    reader.Rewind(copy);
    for (const Key& key : all)
    {
        ASSERT_TRUE(reader.Next(read));
        ASSERT_EQ(read.Numbers(), key.Numbers()) << "a copy of a copy is no worse";
    }
}

// Everything that another program needs to know to read a stream.
TEST(KeyChannels, TakeFewBitsForWhatHardlyChanges)
{
    const NumberFormat place{-600, 600, 21, {9, 11, 12, 13, 14, 15}};
    const float step = 1200.0f / static_cast<float>((1 << 21) - 1);
    const ChannelFormat formats[] = {Numbers(place)};
    KeyChannels channels(formats);
    std::array<uint8_t, 100> room{};
    BitStream stream(room);
    float value = 0.0f;
    const auto bitsFor = [&](float change)
    {
        const uint32_t before = stream.writePosition;
        value += change * step;
        channels.Write(stream, {&value, 1});
        return stream.writePosition - before;
    };
    EXPECT_EQ(bitsFor(0), 1 + 21) << "the first is written whole";
    EXPECT_EQ(bitsFor(0), 1 + 4);
    EXPECT_EQ(bitsFor(-4), 1 + 4 + 9);
    EXPECT_EQ(bitsFor(300), 1 + 4 + 11);
    EXPECT_EQ(bitsFor(100'000), 1 + 21);
    EXPECT_EQ(bitsFor(1), 1 + 4 + 9) << "the key after a whole one may be a change";
    channels.Reset();
    EXPECT_EQ(bitsFor(0), 1 + 21);

    const ChannelFormat turn[] = {Rotation({2, 6, 9, 12, 16, 20}, {-1, 1, 24, {2, 6, 9, 12, 16, 20}})};
    KeyChannels rotation(turn);
    stream = BitStream(room);
    const float none[] = {0, 0, 0, 1};
    rotation.Write(stream, none);
    EXPECT_EQ(stream.writePosition, 1u + 10 + 10 + 3 + 24);
    rotation.Write(stream, none);
    EXPECT_EQ(stream.writePosition, 48u + 1 + 4 + 4 + 3 + 4) << "the signs are always written";
}
