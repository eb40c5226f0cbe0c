#pragma once

#include "core/byte_reader.h"

#include <cstdint>
#include <optional>

// Keeps what the menus remember from one session to the next: the tables in database/menus.txt, with the
// players' choices, names and own cups.
class MenuMemory
{
public:
    static constexpr const char* kFile = "SaveGame/menus.dat";

    // Call it once, before the menus open. A file that is missing, damaged or from another data set changes
    // nothing.
    void Load();
    // Writes only what has changed, and nothing before Load. If that fails, the menus still remember until
    // the game ends.
    void Save();

private:
    Bytes saved_;
    std::optional<uint32_t> dataSet_; // checksum of the tables as delivered
};
