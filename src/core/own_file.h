#pragma once

#include "core/byte_reader.h"

#include <cstddef>
#include <cstdint>
#include <string>

// What the program wrote itself, on disk: the whole file, or its beginning. Empty when it cannot be read, as
// the player may have taken it away, or the right to read it.
Bytes ReadOwnFile(const std::string& path, size_t atMost = SIZE_MAX);
