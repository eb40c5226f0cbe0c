#pragma once

#include "core/byte_reader.h"

#include <cstdint>
#include <span>

// A picture of ARGB words, top row first, as a BMP file of 24 bits for each pixel.
Bytes EncodeBmp(int width, int height, std::span<const uint32_t> argb);
