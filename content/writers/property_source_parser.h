#pragma once

#include "writers/property_db_writer.h"
#include "writers/source_cursor.h"

// Reads "float[8] Ratios = 1 2 3" after its first word.
PropertySource ParseProperty(SourceCursor& in, const std::string& typeWord);
