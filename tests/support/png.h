#pragma once

#include "core/byte_reader.h"

#include <cstdint>
#include <span>

// ARGB words, top row first, as a PNG file to look at. Drops alpha.
Bytes EncodePng(int width, int height, std::span<const uint32_t> argb);
