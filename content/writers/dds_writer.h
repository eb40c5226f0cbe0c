#pragma once

#include "core/byte_reader.h"

#include <cstdint>
#include <vector>

enum class DdsFormat
{
    Argb, // 32 bits for each pixel
    Dxt1, // opaque, half a byte
    Dxt5, // with alpha, one byte
};

// A texture with all its levels as a DDS file. `faces` are ARGB words, top row first:
// one picture, or the six of a cube in the order +X, -X, +Y, -Y, +Z, -Z.
Bytes WriteDds(int width, int height, const std::vector<std::vector<uint32_t>>& faces, DdsFormat format);
