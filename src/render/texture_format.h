#pragma once

#include "render/texture.h"

namespace platform
{
enum class TextureStorage;
}

// What the device makes of the engine's pixel formats.

constexpr bool IsBlockFormat(int format)
{
    return format >= FORMAT_DXT1 && format <= FORMAT_DXT5;
}

// For rows of pixels or of 4 x 4 blocks.
int RowBytes(int format, int width);
int RowCount(int format, int height);
// Down to a single pixel.
int LevelsOfFullChain(int width, int height);

// How pixels of the format are stored. They stay compressed only if a file provides the blocks: compressing
// in the driver is slow and looks worse.
platform::TextureStorage StorageOf(int format, bool keepsBlocks);
// The pixel format of that storage.
int FormatInMemory(int format, bool keepsBlocks);

// The first supported format in the list of preferences for `source`, or FORMAT_NONE.
int ChooseTextureFormat(int source, uint32_t usage, uint32_t flags);
