#pragma once

#include <cstdint>

// The file of the whole property database: a header, the tables (root first), then their properties and names
// in any order. Links are relative table indices; offsets are relative to the start of the structure they are
// in. 0 means none for both.
struct PropertyImageHeader
{
    static constexpr uint32_t kMagic = 0x1A424450; // "PDB", 0x1A
    static constexpr uint32_t kVersion = 512;

    uint32_t magic = kMagic;
    uint32_t version = kVersion;
    uint32_t numTables = 0;
};

struct PropertyImageTable
{
    uint32_t unused = 0;
    int16_t parent = 0;
    int16_t firstChild = 0;
    int16_t nextSibling = 0;
    int16_t numProperties = 0;
    uint32_t name = 0;
    uint32_t properties = 0;
};

// Followed by the bytes of the value, and then by the table's next property.
struct PropertyImageRecord
{
    uint32_t name = 0;
    uint32_t typeCode = 0;
    uint32_t unused = 0;
};

static_assert(sizeof(PropertyImageHeader) == 12 && sizeof(PropertyImageTable) == 20 &&
              sizeof(PropertyImageRecord) == 12);
