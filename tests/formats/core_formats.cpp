/*
 * Registers the archive directory, a compressed file inside an archive, and the property database.
 * Each registration pairs a function that makes valid bytes with one that reads possibly damaged
 * ones and then uses the result, so that bad offsets or names are met in use too. The last two
 * readers work on global state: one resets it before each run, the other after.
 */
#include "formats/format.h"

#include "core/file.h"
#include "core/kfs_directory.h"
#include "core/property_db.h"
#include "writers/database_source.h"
#include "writers/kfs_writer.h"

namespace
{
Bytes Text(std::string_view text)
{
    const ByteView bytes = std::as_bytes(std::span(text));
    return {bytes.begin(), bytes.end()};
}

const FormatRegistration archive({
    "archive",
    []
    {
        std::vector<KfsFile> files = {StoredFile("data/cars/a.txt", Text("stored")),
                                      CompressedFile("data/cars/b.txt", Text("compressed")),
                                      StoredFile("data/c.txt", Text("twice"))};
        // Gives the last file a copy, so that the sample also covers an entry with more than one
        // place to read from.
        files.back().numCopies = 1;
        return WriteKfs(files);
    },
    [](ByteView bytes)
    {
        const KfsDirectory directory(bytes, bytes.size(), "damaged.kfs");
        // Damage can change the names, so an entry that is not found is skipped.
        for (const char* name : {"data/cars/a.txt", "data/cars/b.txt", "data/c.txt"})
            if (const KfsEntry* entry = directory.Find(name))
                directory.NearestCopy(*entry, 0);
    },
});

// The archive is intact, but the compressed data of its file is not.
const FormatRegistration compressedFile({
    "compressed file",
    [] { return CompressedFile("data/a.txt", Bytes(50000, std::byte{7})).stored; },
    [](ByteView bytes)
    {
        // Closes the archive of the previous run before the next one is written and opened.
        KCORE::File::Shutdown();
        // The unpacked size stays at 50000 whatever the damaged data holds, so unpacking may give
        // less or more than announced.
        const KfsFile file = {"data/a.txt", {bytes.begin(), bytes.end()}, 50000, true};
        KCORE::File::UseKFS(FileWith(WriteKfs({&file, 1})).c_str());
        KCORE::File::ReadAll("data/a.txt");
    },
});

const FormatRegistration database({
    "property database",
    []
    {
        DatabaseSource source;
        // Car refers to A.C before the source has defined it.
        source.Read("test",
                    "A.B { string Name = \"b\"; ref[] Car = A.C, none; int Laps = 3; vector3 V = 1 2 3 }\n"
                    "A.C { wstring Title = \"c\"; D { byte[] Bytes = 1 2 3 } }\n");
        return WritePropertyDb(source.Finish());
    },
    [](ByteView bytes)
    {
        PropertyDb::LoadBinaryDatabase(bytes, "damaged.db");
        PropertyDb::GetRoot()->Visit(
            [](PropertyDb* table)
            {
                table->GetFullPath();
                for (int i = 0; i < table->GetNumProperties(); ++i)
                {
                    const char* name = table->GetPropertyNameByIndex(i);
                    // Building a string reads the text up to its terminating zero, which shows
                    // whether it ends within the data.
                    if (table->GetPropertyType(name) == PROPTYPE_STRING)
                        std::string(table->GetString(name));
                    // An empty reference array has no element 0, and asking for one would be a
                    // fatal out-of-bounds access.
                    if (table->GetPropertyType(name) == PROPTYPE_TABLEREF &&
                        table->GetPropertyArraySize(name) > 0)
                        table->GetTableRefPath(name);
                }
            },
            false, true, -1);
        PropertyDb::Shutdown();
    },
});
} // namespace
