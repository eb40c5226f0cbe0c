#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

// Converts rows of pixels between the engine's formats (see `TextureFormat`) and ARGB words. Every conversion
// goes through ARGB.

// False if the format cannot be converted. For FORMAT_P8, `palette` holds 256 entries of blue, green and red;
// without one, the indices are grey levels.
bool RowToArgb(const std::byte* row, int format, const uint8_t* palette, std::span<uint32_t> argb);

bool HasWayFromArgb(int format);
void RowFromArgb(std::span<const uint32_t> argb, int format, std::byte* row);

// Decodes an image compressed in blocks of 4 x 4 pixels (DXT1 to DXT5).
std::vector<uint32_t> DecodeBlocks(const std::byte* blocks, int format, int width, int height);

// Each new pixel is the mean of the area that it covers.
std::vector<uint32_t> ScaleArgb(std::span<const uint32_t> argb, int width, int height, int newWidth,
                                int newHeight);
