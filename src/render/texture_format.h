#pragma once

#include "render/texture.h"

namespace platform
{
enum class TextureStorage;
}

// What the device can make of each of the engine's pixel formats.

constexpr bool IsBlockFormat(int format)
{
    return format >= FORMAT_DXT1 && format <= FORMAT_DXT5;
}

// Of a row of pixels, or of 4 x 4 blocks.
int RowBytes(int format, int width);
int RowCount(int format, int height);
// From a picture of this size down to a single pixel.
int LevelsOfFullChain(int width, int height);

// How pixels of the format are kept. Compressed ones stay so only when they come as
// blocks from a file: a driver that compresses pictures is slow at it, and spoils them.
platform::TextureStorage StorageOf(int format, bool keepsBlocks);
// The form of the words in that memory.
int FormatInMemory(int format, bool keepsBlocks);

// The first format of a list of preferences that can be had; FORMAT_NONE when none can.
int ChooseTextureFormat(int source, uint32_t usage, uint32_t flags);
