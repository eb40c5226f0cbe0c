#include "support/database.h"

#include "writers/database_source.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <vector>

TestDatabase::TestDatabase(std::string_view source)
{
    DatabaseSource database;
    database.Read("test", source);
    PropertyDb::LoadBinaryDatabase(WritePropertyDb(database.Finish()), "test");
}

Bytes MakeGameDatabase(const std::function<void(std::string& text)>& change)
{
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(CONTENT_FOLDER "/database"))
        if (entry.is_regular_file())
            files.push_back(entry.path());
    std::ranges::sort(files);
    DatabaseSource database;
    for (const std::filesystem::path& file : files)
    {
        std::ifstream stream(file);
        std::string text{std::istreambuf_iterator(stream), {}};
        if (change)
            change(text);
        database.Read(file, text);
    }
    return WritePropertyDb(database.Finish());
}

TestDatabase::TestDatabase()
{
    PropertyDb::LoadBinaryDatabase(MakeGameDatabase(), "the game's database");
}

TestDatabase::TestDatabase(FromArchive)
{
    PropertyDb::LoadBinaryDatabase("data/Database/Rallion2.db");
}

TestDatabase::~TestDatabase()
{
    PropertyDb::Shutdown();
}
