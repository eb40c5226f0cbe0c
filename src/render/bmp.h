#pragma once

#include "core/byte_reader.h"

#include <cstdint>
#include <span>

// Encodes ARGB words, top row first, as a BMP file with 24 bits per pixel.
Bytes EncodeBmp(int width, int height, std::span<const uint32_t> argb);
