#pragma once

#include "core/byte_reader.h"

#include <functional>
#include <string>
#include <string_view>

// The game's own database in its file format. `change` may edit each text of content/database/ first.
Bytes MakeGameDatabase(const std::function<void(std::string& text)>& change = nullptr);

// Loads tables, written as in content/database/, as the property database for as long as the object lives:
// `const TestDatabase database("Data.Road { float Grip = 1 }");`
class TestDatabase
{
public:
    explicit TestDatabase(std::string_view source);
    TestDatabase(); // the game's own, from content/database/
    // The same, read from the mounted archive as the game does.
    struct FromArchive
    {
    };
    explicit TestDatabase(FromArchive);
    ~TestDatabase();
    TestDatabase(const TestDatabase&) = delete;
    TestDatabase& operator=(const TestDatabase&) = delete;
};
