#pragma once

#include "core/property_db.h"

#include <memory>

// All tables in one array, so that a reference is the signed distance of a table from the root: first slots
// for tables created at run time, then the root, then the other loaded tables.
struct PropertyDatabase
{
    static constexpr int kRuntimeTables = 256;

    explicit PropertyDatabase(int loadedTables)
        : tables(new PropertyDb[kRuntimeTables + loadedTables]), count(kRuntimeTables + loadedTables)
    {
    }

    PropertyDb* Root() const { return &tables[kRuntimeTables]; }
    // Null for 0, which means no table, and for a table that was removed.
    PropertyDb* Referred(int16_t reference) const;
    int16_t ReferenceTo(const PropertyDb* table) const { return static_cast<int16_t>(table - Root()); }

    std::unique_ptr<PropertyDb[]> tables;
    int count;

    static std::unique_ptr<PropertyDatabase> active;
};
