#pragma once

#include "core/byte_reader.h"

#include <cstdint>
#include <span>

// An uncompressed TGA file from width x height ARGB pixels, top row first: with 32 bits per pixel, or 24 if
// the image is opaque.
Bytes WriteTga(int width, int height, std::span<const uint32_t> argb);
