#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

// Rows of pixels in the engine's formats (see `TextureFormat`) and as ARGB words,
// the form in between for every conversion.

// False when the format has no way to ARGB. `palette` holds 256 entries blue, green, red for FORMAT_P8;
// without one the indices are greys.
bool RowToArgb(const std::byte* row, int format, const uint8_t* palette, std::span<uint32_t> argb);

bool HasWayFromArgb(int format);
void RowFromArgb(std::span<const uint32_t> argb, int format, std::byte* row);

// A picture whose blocks of 4 x 4 pixels are compressed (DXT1 to DXT5).
std::vector<uint32_t> DecodeBlocks(const std::byte* blocks, int format, int width, int height);

// Each pixel becomes the mean of the area that it covers.
std::vector<uint32_t> ScaleArgb(std::span<const uint32_t> argb, int width, int height, int newWidth,
                                int newHeight);
