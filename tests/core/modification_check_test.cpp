/*
 * Checks that the modification check yields SHA-1 digests whatever the size of the pieces fed in,
 * from memory or from a file. Each test starts a context, adds data and ends it. Digest turns the
 * 20 result bytes into hex for comparison with known values, and Add adapts a string to the
 * pointer and length the check takes.
 */
#include "core/file.h"
#include "core/modification_check.h"

#include "support/fatal.h"
#include "support/work_folder.h"

namespace
{
std::string Digest(SHA1Context& context)
{
    uint8_t digest[20] = {};
    EXPECT_EQ(KUTIL::EndModificationCheck(&context, digest), SHA1_SUCCESS);
    std::string hex;
    for (const uint8_t byte : digest)
    {
        // The high half goes first: byte 0xA9 becomes "a9".
        hex += "0123456789abcdef"[byte >> 4];
        hex += "0123456789abcdef"[byte & 15];
    }
    return hex;
}

int Add(SHA1Context& context, const std::string& text)
{
    return KUTIL::AddModificationCheckBuffer(&context, reinterpret_cast<const uint8_t*>(text.data()),
                                             static_cast<unsigned>(text.size()));
}
} // namespace

TEST(ModificationCheck, IsSha1HoweverTheDataIsCut)
{
    const struct
    {
        std::string text;
        const char* digest;
    } cases[] = {
        {"", "da39a3ee5e6b4b0d3255bfef95601890afd80709"},
        {"abc", "a9993e364706816aba3e25717850c26c9cd0d89d"},
        {"abcdbcdecdefdefgefghfghighijhijkijkljklmklmnlmnomnopnopq",
         "84983e441c3bd26ebaae4aa1f95129e5e54670f1"},
        {std::string(1000000, 'a'), "34aa973cd4c4daa4f61eeb2bdbad27316534016f"},
    };
    // SHA-1 works on blocks of 64 bytes. Pieces of 1 and 63 bytes straddle them, 4096 is a whole
    // number of blocks, and 2000000 passes each text in one call. The empty text makes no call to
    // Add at all.
    for (const auto& row : cases)
        for (const size_t piece : {size_t{1}, size_t{63}, size_t{4096}, size_t{2000000}})
        {
            SHA1Context context;
            KUTIL::StartModificationCheck(&context);
            for (size_t i = 0; i < row.text.size(); i += piece)
                EXPECT_EQ(Add(context, row.text.substr(i, piece)), SHA1_SUCCESS);
            EXPECT_EQ(Digest(context), row.digest);
            EXPECT_EQ(Digest(context), row.digest) << "asked again";
        }
}

TEST(ModificationCheck, RefusesInputAfterTheEnd)
{
    SHA1Context context;
    KUTIL::StartModificationCheck(&context);
    Digest(context);
    // The refused input spoils the context: ending it now fails too, although ending twice in a
    // row succeeds.
    EXPECT_EQ(Add(context, "late"), SHA1_STATE_ERROR);
    uint8_t digest[20];
    EXPECT_EQ(KUTIL::EndModificationCheck(&context, digest), SHA1_STATE_ERROR);
}

TEST(ModificationCheck, ReadsFiles)
{
    const WorkFolder folder;
    ASSERT_TRUE(KCORE::WriteWholeFile("Data/a.ked", std::as_bytes(std::span("abc", 3))));
    SHA1Context context;
    KUTIL::StartModificationCheck(&context);
    // The case differs from the name written above, so the lookup has to ignore case.
    KUTIL::AddModificationCheckFile(&context, "data/A.ked");
    EXPECT_EQ(Digest(context), "a9993e364706816aba3e25717850c26c9cd0d89d");
    EXPECT_FATAL(KUTIL::AddModificationCheckFile(&context, "data/b.ked"), "Cannot open file: data\\b.ked");
}
