#pragma once

#include "writers/property_db_writer.h"

#include <memory>
#include <string>
#include <string_view>

struct SourceTable;

// The property database in its text form, which content/database/how_to_write.txt explains. An error ends the
// program with the file and the line.
class DatabaseSource
{
public:
    DatabaseSource();
    ~DatabaseSource();

    void Read(const std::string& file, std::string_view text);
    // Call it after the last Read: copies and references may name tables in any file.
    PropertyTableSource Finish();

private:
    std::unique_ptr<SourceTable> root_;
};
