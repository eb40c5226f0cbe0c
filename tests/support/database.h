#pragma once

#include "core/byte_reader.h"

#include <functional>
#include <string>
#include <string_view>

// The game's own database, as its file. Each text in content/database/ may be changed on the way.
Bytes MakeGameDatabase(const std::function<void(std::string& text)>& change = nullptr);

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
