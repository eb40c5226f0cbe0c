#pragma once

#include "core/byte_reader.h"

#include <cstdint>
#include <vector>

enum class DdsFormat
{
    Argb, // 32 bits per pixel
    Dxt1, // opaque, 4 bits per pixel
    Dxt5, // with alpha, 8 bits per pixel
};

// A DDS file with all mipmaps. `faces` holds ARGB images, top row first: a single one, or the six faces of a
// cube map in the order +X, -X, +Y, -Y, +Z, -Z.
Bytes WriteDds(int width, int height, const std::vector<std::vector<uint32_t>>& faces, DdsFormat format);
