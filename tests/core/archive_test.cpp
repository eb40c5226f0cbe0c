/*
 * Builds KFS archives in memory, damages or enciphers some of them byte by byte, writes them to a
 * work folder and reads them back through File. Mounting is global state: File::UseKFS adds an
 * archive that later File calls search, so a test that mounts begins with a MountedArchives
 * object, which shuts File down at the end. The contents come from Pattern, whose seed tells files
 * apart. Refusals are expected as fatal errors with a given text.
 */
#include "core/block_tea.h"
#include "core/file.h"
#include "core/kfs_directory.h"
#include "core/kfs_format.h"

#include "support/fatal.h"
#include "support/work_folder.h"
#include "writers/kfs_writer.h"

using namespace KCORE;

namespace
{
// The term i / 1000 shifts the sequence every 1000 bytes, so a large file does not just repeat
// itself every 251 bytes and a read from the wrong place shows. Seeds that differ by a multiple of
// 251 give the same bytes.
Bytes Pattern(size_t size, int seed = 0)
{
    Bytes bytes(size);
    for (size_t i = 0; i < size; ++i)
        bytes[i] = static_cast<std::byte>((i * 7 + i / 1000 + seed) % 251);
    return bytes;
}

// Archives in a folder of their own, mounted while the object lives.
class MountedArchives
{
public:
    void Mount(const std::string& name, const std::vector<KfsFile>& files)
    {
        ASSERT_TRUE(WriteWholeFile(name, WriteKfs(files)));
        File::UseKFS(name.c_str());
    }
    // This body runs before folder_ is destroyed, so the archives are let go before their folder
    // is.
    ~MountedArchives() { File::Shutdown(); }

private:
    WorkFolder folder_;
};

Bytes ReadSome(File& file, size_t size)
{
    Bytes bytes(size);
    // Cut to what Read returned, so that a short read at the end compares as a shorter array.
    bytes.resize(file.Read(bytes.data(), size));
    return bytes;
}
} // namespace

TEST(Archive, HidesTheDiskAndEarlierArchives)
{
    MountedArchives archives;
    ASSERT_TRUE(WriteWholeFile("data/loose.txt", Pattern(9)));
    archives.Mount("First.kfs",
                   {StoredFile("data/a.txt", Pattern(5, 1)), StoredFile("data/b.txt", Pattern(5, 2))});
    // Both archives hold a.txt, spelled differently; the one mounted last wins, while b.txt still
    // comes from the first.
    archives.Mount("second.kfs", {StoredFile("Data/A.txt", Pattern(5, 3))});

    EXPECT_EQ(File::ReadAll("DATA\\a.TXT"), Pattern(5, 3));
    EXPECT_EQ(File::ReadAll("data/b.txt"), Pattern(5, 2));
    EXPECT_FALSE(File::Exists("data/loose.txt"));
    EXPECT_FATAL(File("Data/Loose.txt", OPEN_READ), "File 'Data/Loose.txt' not found from the file system!");
    EXPECT_EQ(File::ReadAll("Data/Loose.txt", OPEN_DISK_ONLY), Pattern(9));

    File::UseKFS(nullptr);
    EXPECT_EQ(File::ReadAll("data/loose.txt"), Pattern(9));
}

TEST(Archive, FindsEachOfManyNames)
{
    MountedArchives archives;
    std::vector<KfsFile> files;
    for (int i = 0; i < 3000; ++i)
        files.push_back(StoredFile("data/folder" + std::to_string(i % 17) + std::string(i % 50, 'x') + "/" +
                                       std::to_string(i) + ".bin",
                                   Pattern(4, i)));
    archives.Mount("many.kfs", files);
    for (const KfsFile& file : files)
        EXPECT_EQ(File::ReadAll(file.path), file.stored) << file.path;
    // 1.bin lies in data/folder1x, since 1 % 17 and 1 % 50 are both 1. This name joins an existing
    // folder to a file that is elsewhere.
    EXPECT_FALSE(File::Exists("data/folder0/1.bin"));
    EXPECT_FALSE(File::Exists(std::string(300, 'a')));
}

TEST(Archive, ReadsForwardThroughStoredAndCompressedFiles)
{
    MountedArchives archives;
    const Bytes whole = Pattern(200000);
    archives.Mount("a.kfs", {StoredFile("d/stored", whole), CompressedFile("d/compressed", whole),
                             StoredFile("d/empty", {}), CompressedFile("d/empty.z", {})});
    for (const char* name : {"d/stored", "d/compressed"})
    {
        SCOPED_TRACE(name);
        File file(name, OPEN_READ);
        const auto expect = [&](size_t start, size_t size)
        {
            const size_t end = std::min(start + size, whole.size());
            EXPECT_EQ(ReadSome(file, size), Bytes(whole.begin() + start, whole.begin() + end));
        };
        expect(0, 4);
        expect(4, 40000);
        // 4 + 40000 + 100: a relative seek counts from the end of the last read and returns the
        // new position.
        EXPECT_EQ(file.Seek(100, SEEK_RELATIVE), 40104);
        expect(40104, 3);
        file.Seek(10); // seeking backwards is ignored
        expect(40107, 1);
        // The offset counts back from the end, 200000 - 20 = 199980, so the read of 100 bytes gets
        // only the last 20.
        EXPECT_EQ(file.Seek(20, SEEK_FROM_END), 199980);
        expect(199980, 100);
        EXPECT_TRUE(file.AtEnd());
        EXPECT_EQ(file.Seek(5, SEEK_RELATIVE), 200000);
        EXPECT_EQ(file.Write("x", 1), 0u);
    }
    EXPECT_TRUE(File::ReadAll("d/empty").empty());
    EXPECT_TRUE(File::ReadAll("d/empty.z").empty());
}

TEST(Archive, OpensThreeFilesAtATime)
{
    MountedArchives archives;
    archives.Mount("a.kfs", {StoredFile("d/a", Pattern(5))});
    File files[3];
    for (File& file : files)
        file.Open("d/a", OPEN_READ);
    EXPECT_FATAL(File("d/a", OPEN_READ), "KfsManager: exceeded the limit of open files.");
    // ReadAll opens the file itself, so it needs the place that this frees.
    files[1].Close();
    EXPECT_EQ(File::ReadAll("d/a"), Pattern(5));
}

TEST(Archive, FetchesStoredBytesInTheBackground)
{
    MountedArchives archives;
    const Bytes whole = Pattern(100000);
    // d/before keeps d/a from being the first file, so a fetch that forgot where d/a starts in the
    // archive would deliver wrong bytes.
    archives.Mount("a.kfs", {StoredFile("d/before", Pattern(7)), StoredFile("d/a", whole)});
    File::HintNextFile("d/a");
    File file("d/a", OPEN_READ);
    EXPECT_FALSE(file.GetStream()->IsFetchDone());

    Bytes fetched(whole.size());
    // A size of 0 asks for everything from the start offset on, so the buffer must hold the whole
    // file.
    file.GetStream()->Fetch(fetched.data(), 0, 0);
    while (!file.GetStream()->IsFetchDone())
        ;
    EXPECT_EQ(fetched, whole);

    // Part of it, and not a byte more than requested.
    fetched.assign(10, {});
    file.GetStream()->Fetch(fetched.data(), 5000, 9);
    while (!file.GetStream()->IsFetchDone())
        ;
    EXPECT_TRUE(std::equal(fetched.begin(), fetched.end() - 1, whole.begin() + 5000));
    // whole[5009] is (35063 + 5) % 251 = 179, so a tenth byte fetched by mistake could not pass
    // for the zero.
    EXPECT_EQ(fetched.back(), std::byte{});

    file.GetStream()->Fetch(fetched.data(), 0, 9);
    file.GetStream()->CancelFetch();
    EXPECT_FALSE(file.GetStream()->IsFetchDone());
}

TEST(Archive, PicksTheNearestCopyAhead)
{
    KfsFile file = StoredFile("d/a", Pattern(100));
    // Two copies besides the first, which puts them 0, 100 and 200 bytes from entry.offset. The
    // first copy that starts at or after the given position is chosen; behind the last start, the
    // search wraps to the first copy.
    file.numCopies = 2;
    const Bytes bytes = WriteKfs(std::vector{file});
    const KfsDirectory directory(bytes, bytes.size(), "a.kfs");
    const KfsEntry& entry = *directory.Find("d/a");
    EXPECT_EQ(directory.NearestCopy(entry, 0), entry.offset);
    EXPECT_EQ(directory.NearestCopy(entry, entry.offset + 1), entry.offset + 100);
    EXPECT_EQ(directory.NearestCopy(entry, entry.offset + 101), entry.offset + 200);
    EXPECT_EQ(directory.NearestCopy(entry, entry.offset + 201), entry.offset);
}

TEST(Archive, RefusesCompressedDataThatIsDamagedOrTooShort)
{
    MountedArchives archives;
    // A broken zlib header, a promise of 50001 bytes where the stream holds 50000, and a wrong
    // checksum after intact data. Mounting accepts all three; the error comes when the file is
    // read.
    KfsFile damaged = CompressedFile("d/damaged", Pattern(50000));
    damaged.stored[0] = std::byte{0xFF};
    KfsFile small = CompressedFile("d/short", Pattern(50000));
    small.size += 1;
    KfsFile changed = CompressedFile("d/changed", Pattern(50000));
    changed.stored.back() ^= std::byte{1}; // belongs to the checksum
    archives.Mount("a.kfs", {damaged, small, changed});
    EXPECT_FATAL(File::ReadAll("d/damaged"), "ZLib error (-3): incorrect header check in 'd/damaged'");
    EXPECT_FATAL(File::ReadAll("d/short"), "ZLib error (1): 'd/short' ends early");
    EXPECT_FATAL(File::ReadAll("d/changed"), "ZLib error (-3): incorrect data check in 'd/changed'");
}

TEST(Archive, IgnoresTheOffsetsOfEmptyBuckets)
{
    MountedArchives archives;
    Bytes bytes = WriteKfs(std::vector{StoredFile("d/a", Pattern(100))});
    // One file fills one bucket. The first four bytes of the others become 0xFFFFFFFF, which would
    // lead far outside the archive if it were used.
    for (size_t i = 0; i < KfsHeader::kNumBuckets; ++i)
        if (i != KfsNameHash("d/a"))
            std::memset(&bytes[kKfsBucketsPlace + i * sizeof(KfsBucket)], 0xFF, 4);
    ASSERT_TRUE(WriteWholeFile("other.kfs", bytes));
    File::UseKFS("other.kfs");
    EXPECT_EQ(File::ReadAll("d/a"), Pattern(100));
}

TEST(Archive, RefusesFilesThatAreNoArchives)
{
    MountedArchives archives;
    EXPECT_FATAL(File::UseKFS("none.kfs"), "Failed to open KFS archive: none.kfs");
    ASSERT_TRUE(WriteWholeFile("text.kfs", Pattern(100)));
    EXPECT_FATAL(File::UseKFS("text.kfs"), "KFS archive <text.kfs> has invalid id");

    Bytes bytes = WriteKfs(std::vector{StoredFile("d/a", Pattern(100))});
    // In little-endian order these bytes are 0x03FD, the 1021 of the message.
    bytes[16] = std::byte{0xFD};
    bytes[17] = std::byte{0x03};
    ASSERT_TRUE(WriteWholeFile("hash.kfs", bytes));
    EXPECT_FATAL(File::UseKFS("hash.kfs"), "KFS archive <hash.kfs> has invalid hash size (1021)");
}

namespace
{
constexpr BlockTeaKey kKey = {0x00112233, 0x44556677, 0x8899AABB, 0xCCDDEEFF};

// The half of the cipher that the game does not need.
void Encipher(std::span<uint32_t> words)
{
    // z is the word enciphered last and starts as the final word, so each word depends on the one
    // before it, in a ring. At least one word is needed, for back() and for the division.
    uint32_t z = words.back(), sum = 0;
    // Short inputs get more rounds: two words 6 + 26 = 32, five words 6 + 10 = 16.
    for (size_t rounds = 6 + 52 / words.size(); rounds > 0; --rounds)
    {
        sum += 0x9E3779B9;
        for (size_t p = 0; p < words.size(); ++p)
            z = words[p] += ((z << 4 ^ z >> 5) + z) ^ (kKey[(p & 3) ^ (sum >> 2 & 3)] + sum);
    }
}
} // namespace

TEST(BlockTea, DeciphersKnownValues)
{
    std::vector<uint32_t> two = {0x4C3DEDDF, 0x9851280C};
    DecipherBlockTea(two, kKey);
    EXPECT_EQ(two, (std::vector<uint32_t>{0, 0}));
    std::vector<uint32_t> five = {0xE0D56112, 0xA7823E65, 0x1BF734D6, 0x7A66832B, 0xD0B5BDF2};
    DecipherBlockTea(five, kKey);
    EXPECT_EQ(five, (std::vector<uint32_t>{1, 2, 3, 4, 5}));
}

TEST(Archive, ReadsAnEncipheredDirectoryWithTheKeyBesideIt)
{
    MountedArchives archives;
    Bytes bytes = WriteKfs(std::vector{StoredFile("d/a", Pattern(100))});
    uint32_t directorySize = 0;
    std::memcpy(&directorySize, &bytes[8], 4);
    // The first 16 bytes stay readable but are counted in directorySize, so they are subtracted.
    // The file contents behind the directory are not enciphered.
    std::vector<uint32_t> words((directorySize - 16) / 4);
    std::memcpy(words.data(), &bytes[16], words.size() * 4);
    Encipher(words);
    std::memcpy(&bytes[16], words.data(), words.size() * 4);
    // Byte 11 is the highest of the little-endian size field, and its top bit marks the directory
    // as enciphered. It must not be set before the size is read above.
    bytes[11] |= std::byte{0x80};
    ASSERT_TRUE(WriteWholeFile("a.kfs", bytes));

    EXPECT_FATAL(File::UseKFS("a.kfs"), "Cannot open file: a.kfs.key");
    ASSERT_TRUE(WriteWholeFile("a.kfs.key", std::as_bytes(std::span(kKey))));
    File::UseKFS("a.kfs");
    EXPECT_EQ(File::ReadAll("d/a"), Pattern(100));
}
