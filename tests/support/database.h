#pragma once

#include <string_view>

// Loads tables, written as in content/database/, as the property database until
// the object goes: `const TestDatabase database("Data.Road { float Grip = 1 }");`
class TestDatabase
{
public:
    explicit TestDatabase(std::string_view source);
    TestDatabase(); // the game's own, from content/database/
    // The same as the game reads it, from the mounted archive.
    struct FromArchive
    {
    };
    explicit TestDatabase(FromArchive);
    ~TestDatabase();
    TestDatabase(const TestDatabase&) = delete;
    TestDatabase& operator=(const TestDatabase&) = delete;
};
