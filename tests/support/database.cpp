#include "support/database.h"

#include "writers/database_source.h"

TestDatabase::TestDatabase(std::string_view source)
{
    DatabaseSource database;
    database.Read("test", source);
    PropertyDb::LoadBinaryDatabase(WritePropertyDb(database.Finish()), "test");
}

TestDatabase::~TestDatabase()
{
    PropertyDb::Shutdown();
}
