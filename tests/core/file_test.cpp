/*
 * Checks File on loose files in a work folder: how names are matched, where reads, writes and
 * seeks end up, and how failures are reported. Opening something impossible is a fatal error,
 * while a failed write only shows in the return value. Each test makes its own WorkFolder first,
 * since the file names are relative.
 */
#include "core/file.h"

#include "support/fatal.h"
#include "support/work_folder.h"

using namespace KCORE;

namespace
{
// Byte i is i mod 251, so that no two blocks of the file are alike.
Bytes Pattern(size_t size)
{
    Bytes bytes(size);
    for (size_t i = 0; i < size; ++i)
        bytes[i] = static_cast<std::byte>(i % 251);
    return bytes;
}
} // namespace

TEST(File, FindsLooseFilesWhateverTheCaseAndTheSlash)
{
    const WorkFolder folder;
    // The folders are created as spelled, but the file name in lower case, which is why the rename
    // below starts from one.sav.
    ASSERT_TRUE(WriteWholeFile("SaveGame/Slots/One.sav", Pattern(10)));
    for (const char* name : {"SaveGame/Slots/One.sav", "Savegame\\slots\\ONE.SAV", "savegame/SLOTS/one.sav"})
    {
        EXPECT_TRUE(File::Exists(name, OPEN_DISK_ONLY)) << name;
        EXPECT_EQ(File::ReadAll(name, OPEN_DISK_ONLY), Pattern(10)) << name;
    }

    // A file that somebody else named keeps its spelling, even when it is rewritten.
    std::filesystem::rename("SaveGame/Slots/one.sav", "SaveGame/Slots/One.SAV");
    ASSERT_TRUE(WriteWholeFile("savegame\\slots\\one.sav", Pattern(20)));
    EXPECT_EQ(File::FindOnDisk("savegame/SLOTS/one.sav"), "SaveGame/Slots/One.SAV");
    // A single entry proves that the rewrite went into One.SAV instead of adding a second
    // spelling.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator("SaveGame/Slots"), {}), 1);
    EXPECT_EQ(File::ReadAll("savegame/slots/one.sav", OPEN_DISK_ONLY), Pattern(20));
}

TEST(File, RefusesWhatItCannotOpen)
{
    const WorkFolder folder;
    std::filesystem::create_directory("data");
    EXPECT_FATAL(File("Data/Missing.ini", OPEN_READ), "Cannot open file: data\\missing.ini");
    EXPECT_FATAL(File("data", OPEN_READ), "Cannot open file: data");
    EXPECT_FATAL(File("data", OPEN_WRITE), "Cannot open file: data");
    EXPECT_FATAL(File(std::string(5000, 'a'), OPEN_READ), "Cannot open file: aaa");
    // A folder in the way makes WriteWholeFile return false, not stop the program, and the folder
    // survives.
    EXPECT_FALSE(WriteWholeFile("data", Pattern(1)));
    EXPECT_TRUE(std::filesystem::is_directory("data"));
}

TEST(File, ReadsAndSeeksLikeOneLongArray)
{
    const WorkFolder folder;
    const Bytes whole = Pattern(50000);
    ASSERT_TRUE(WriteWholeFile("a.bin", whole));
    File file("a.bin", OPEN_READ);
    EXPECT_EQ(file.Size(), 50000);

    const struct
    {
        int offset, origin, size, position;
    } steps[] = {
        {0, SEEK_ABSOLUTE, 4, 0},          {16382, SEEK_ABSOLUTE, 4, 16382}, {-6, SEEK_RELATIVE, 2, 16380},
        {100, SEEK_RELATIVE, 40000, 0},    {30, SEEK_FROM_END, 100, 49970},  {0, SEEK_FROM_END, 1, 50000},
        {60000, SEEK_ABSOLUTE, 10, 60000}, {1, SEEK_ABSOLUTE, 50000, 1},
    };
    for (const auto& step : steps)
    {
        SCOPED_TRACE(step.offset);
        // Tell() must be asked before the seek. The fourth step starts at 16382, where the third
        // one stopped reading, so it goes to 16482 and its position field is not used.
        const int expected = step.origin == SEEK_RELATIVE ? file.Tell() + step.offset : step.position;
        // Absolute seeks return 0, the others the new position.
        EXPECT_EQ(file.Seek(step.offset, step.origin), step.origin == SEEK_ABSOLUTE ? 0 : expected);
        EXPECT_EQ(file.Tell(), expected);
        Bytes read(step.size);
        read.resize(file.Read(read.data(), read.size()));
        // A loose file may be positioned past its end, as in the step to 60000; both bounds then
        // become 50000 and nothing is read.
        const size_t start = std::min<size_t>(expected, whole.size());
        const size_t end = std::min<size_t>(start + step.size, whole.size());
        EXPECT_EQ(read, Bytes(whole.begin() + start, whole.begin() + end));
    }
    EXPECT_TRUE(file.AtEnd());
    // An unknown origin returns the offset but moves nothing.
    EXPECT_EQ(file.Seek(5, 7), 5);
    EXPECT_EQ(file.Tell(), 50000);
}

TEST(File, WritesAtTheCurrentPosition)
{
    const WorkFolder folder;
    File file("new.bin", OPEN_WRITE);
    EXPECT_EQ(file.Write("abcdef", 6), 6u);
    EXPECT_EQ(file.Size(), 6);
    file.Seek(2);
    EXPECT_EQ(file.Write("XY", 2), 2u);
    file.Close();

    File again("new.bin", OPEN_READ | OPEN_WRITE);
    char text[7] = {};
    again.Read(text, 3);
    // The first read stopped at 3, so Z replaces the Y there. Opening with both flags keeps the
    // old contents, and no seek is needed between reading and writing.
    EXPECT_EQ(again.Write("Z", 1), 1u);
    again.Seek(0);
    again.Read(text, 6);
    EXPECT_STREQ(text, "abXZef");
}

TEST(File, ReportsAFullDisk)
{
    // This device accepts no byte, like a full disk.
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> full(std::fopen("/dev/full", "w"), std::fclose);
    if (!full)
        GTEST_SKIP();
    const WorkFolder folder;
    // The link gives the device an ordinary name in the work folder.
    std::filesystem::create_symlink("/dev/full", "full.bin");
    File file("full.bin", OPEN_WRITE);
    // The failure has to show in Write itself, not first in Close, or the caller would believe the
    // data was stored.
    EXPECT_EQ(file.Write("abc", 3), 0u);
}

TEST(File, KeepsTheLoadingScreenAlive)
{
    const WorkFolder folder;
    ASSERT_TRUE(WriteWholeFile("a.bin", Pattern(100000)));
    // Static because the callback captures nothing; set to 0 separately, since it keeps its value
    // if the test is repeated.
    static int calls;
    calls = 0;
    SetIoWaitCallback([] { ++calls; });
    File::ReadAll("a.bin", OPEN_DISK_ONLY);
    SetIoWaitCallback(nullptr);
    EXPECT_GE(calls, 1);
}
