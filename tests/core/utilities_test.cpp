/*
 * Checks small helpers that do not depend on each other: checksums, GUID text, file names, command
 * lines, sorting and bit streams. Fixed inputs cover the edge cases, while the sorts and one bit
 * stream test use random input and compare with a stable sort or with the values written. The
 * random generators have fixed seeds, so each run sees the same data.
 */
#include "core/bit_stream.h"
#include "core/command_line.h"
#include "core/hashes.h"
#include "core/path_name.h"
#include "core/radix_sort.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <numeric>
#include <random>

TEST(Hashes, CrcOfAKnownTextAndInPieces)
{
    EXPECT_EQ(Crc32Update("abc"), 0xCA6598D0u);
    // The checksum so far is passed as the starting value, so "a" followed by "bc" gives the same
    // result as "abc" at once.
    EXPECT_EQ(Crc32Update("bc", 2, Crc32Update("a")), 0xCA6598D0u);
}

TEST(Hashes, GuidIsWrittenFromItsLastByte)
{
    Guid guid;
    std::iota(guid.begin(), guid.end(), uint8_t{0});
    EXPECT_EQ(GuidToHex(guid), "0f0e0d0c0b0a09080706050403020100");
    EXPECT_EQ(HexToGuid("0F0E0D0C0B0A09080706050403020100"), guid);
    EXPECT_EQ(HexToGuid(""), Guid{});
}

TEST(PathName, TakesWhatFollowsEitherSeparator)
{
    EXPECT_EQ(FileNameFromPath("a/b\\C.tga"), "C.tga");
    EXPECT_EQ(FileNameFromPath("a/b\\C.tga", true), "c.tga");
    EXPECT_EQ(FileNameFromPath("a/b/"), "");
}

TEST(CommandLine, PartsTokensQuotesAndValues)
{
    const CommandLineArgs line("-Host \"my game=1\"  x=y=z last");
    // Quotes keep the space inside a token and are dropped from it, and the double space makes no
    // empty token. A token is split at its first '=', so x=y=z has the value y=z.
    ASSERT_EQ(line.Tokens().size(), 4u);
    EXPECT_EQ(line.Tokens()[0].value, std::nullopt);
    EXPECT_EQ(line.Tokens()[1].name, "my game");
    EXPECT_EQ(line.Tokens()[1].value, "1");
    EXPECT_EQ(line.Tokens()[2].value, "y=z");
    EXPECT_EQ(line.Find("-HOST"), 0);
    // Find ignores case but compares the whole name; the start of one is not enough.
    EXPECT_EQ(line.Find("-hos"), -1);

    const char* arguments[] = {"program", "-setup", "two words"};
    // The program's name is left out, and an argument with a space is quoted so that it stays one
    // token when parsed again.
    EXPECT_EQ(CommandLineArgs::TextFrom(3, arguments), "-setup \"two words\"");
}

TEST(RadixSort, OrdersLikeAStableSortInBothDirections)
{
    std::mt19937 random(7);
    for (const size_t count : {0, 1, 50, 1000})
        for (const bool descending : {false, true})
        {
            std::vector<float> keys(count);
            // There are only 200 different keys, from -37 to 36.63, so 1000 of them must contain
            // duplicates. Those show whether the sort is stable, and the negative ones whether
            // signs are ordered correctly.
            for (float& key : keys)
                key = static_cast<float>(static_cast<int>(random() % 200) - 100) * 0.37f;
            std::vector<uint32_t> values(count), expected(count);
            // Each value is the index of its key, so the sorted values show where equal keys ended
            // up.
            std::iota(values.begin(), values.end(), 0u);
            expected = values;
            std::stable_sort(expected.begin(), expected.end(),
                             [&](uint32_t a, uint32_t b)
                             { return descending ? keys[a] > keys[b] : keys[a] < keys[b]; });
            RadixSortByFloat(keys, values, descending);
            EXPECT_EQ(values, expected) << count << " keys, descending " << descending;

            std::vector<uint32_t> numbers(count);
            // About a third of the numbers are 5, to give duplicates among values spread over all
            // 32 bits.
            for (uint32_t& number : numbers)
                number = random() % 3 ? random() : 5;
            std::iota(values.begin(), values.end(), 0u);
            expected = values;
            std::stable_sort(expected.begin(), expected.end(),
                             [&](uint32_t a, uint32_t b)
                             { return descending ? numbers[a] > numbers[b] : numbers[a] < numbers[b]; });
            RadixSortByUInt(numbers, values, descending);
            EXPECT_EQ(values, expected) << count << " numbers, descending " << descending;
        }
}

TEST(BitStream, ReadsBackValuesOfAnyWidth)
{
    std::mt19937 random(3);
    // The values take at most 900 * 32 bits, or 3600 bytes, so the buffer cannot fill up.
    std::vector<uint8_t> buffer(4000);
    BitStream stream(buffer);
    std::vector<std::pair<int32_t, int>> written;
    for (int i = 0; i < 900; ++i)
    {
        const int bits = 1 + random() % 32;
        // The shift keeps the sign and leaves a value that fits: with 3 bits it lies between -4
        // and 3.
        const int32_t value = static_cast<int32_t>(random()) >> (32 - bits);
        stream.WriteSigned(value, bits);
        written.push_back({value, bits});
    }
    // Reading has a position of its own, so it starts at the first value although writing has
    // moved on.
    for (const auto& [value, bits] : written)
        ASSERT_EQ(stream.ReadSigned(bits), value) << bits << " bits";
}

TEST(BitStream, FillsFromTheHighestBitAndStopsAtTheEnd)
{
    // Starting from all ones shows that writing also clears bits, as for the middle bit of 5,
    // binary 101.
    std::vector<uint8_t> buffer(2, 0xFF);
    BitStream stream(buffer);
    stream.WriteUnsigned(5, 3);
    EXPECT_EQ(buffer[0] >> 5, 5);
    EXPECT_EQ(stream.ByteCount(), 1u);
    EXPECT_EQ(stream.ReadUnsigned(3), 5u);

    // Of the 16 bits, 13 are left. The other 19 are dropped when writing and read back as zeros.
    stream.WriteUnsigned(0xFFFFFFFF, 32);
    EXPECT_EQ(stream.ByteCount(), 2u);
    EXPECT_EQ(stream.ReadUnsigned(13), 0x1FFFu);
    EXPECT_EQ(stream.ReadUnsigned(19), 0u);
}
