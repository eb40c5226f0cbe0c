#pragma once

#include "core/byte_reader.h"

#include <cstdint>
#include <span>

// A picture of width x height ARGB words, top row first, as an uncompressed TGA
// file: with 32 bits for each pixel, or with 24 when none is transparent.
Bytes WriteTga(int width, int height, std::span<const uint32_t> argb);
