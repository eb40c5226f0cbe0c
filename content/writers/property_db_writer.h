#pragma once

#include "core/property_db.h"

#include <string>
#include <vector>

struct PropertySource
{
    std::string name;
    PropertyType type = PROPTYPE_NONE;
    bool isArray = false;
    Bytes value = {};
    // For PROPTYPE_TABLEREF instead of the value: full paths, "" for no table.
    std::vector<std::string> references = {};
};

struct PropertyTableSource
{
    std::string name;
    std::vector<PropertySource> properties = {};
    std::vector<PropertyTableSource> children = {};
};

// The file that PropertyDb::LoadBinaryDatabase reads. Paths leave out the root's name.
Bytes WritePropertyDb(const PropertyTableSource& root);
