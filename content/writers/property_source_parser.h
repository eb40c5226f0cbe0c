#pragma once

#include "writers/property_db_writer.h"
#include "writers/source_cursor.h"

// Parses "float[8] Ratios = 1 2 3", with the first word already read.
PropertySource ParseProperty(SourceCursor& in, const std::string& typeWord);
