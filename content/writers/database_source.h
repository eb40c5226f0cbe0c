#pragma once

#include "writers/property_db_writer.h"

#include <memory>
#include <string>
#include <string_view>

struct SourceTable;

// The property database as people write it; content/database/how_to_write.txt shows
// how. What is wrong ends the program with file and line.
class DatabaseSource
{
public:
    DatabaseSource();
    ~DatabaseSource();

    void Read(const std::string& file, std::string_view text);
    // Call after the last Read: copies and references may name tables of any file.
    PropertyTableSource Finish();

private:
    std::unique_ptr<SourceTable> root_;
};
