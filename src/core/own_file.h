#pragma once

#include "core/byte_reader.h"

#include <cstddef>
#include <cstdint>
#include <string>

// Reads a file that the program wrote itself, from disk: all of it, or the beginning. Empty if it cannot be
// read: the player may have deleted it, or made it unreadable.
Bytes ReadOwnFile(const std::string& path, size_t atMost = SIZE_MAX);
