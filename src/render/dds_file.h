#pragma once

#include "core/byte_reader.h"

#include <optional>

// A DDS file: a texture's levels, for a cube face after face, in one of the engine's
// pixel formats.
class DdsFile
{
public:
    // Nothing when it is no DDS file, or when it holds less than its header says.
    static std::optional<DdsFile> Read(ByteView file);
    static bool HasMagic(ByteView file);

    ByteView Level(int face, int level) const;
    int LevelWidth(int level) const;
    int LevelHeight(int level) const;
    int Pitch(int level) const; // bytes from row to row

    int width = 0;
    int height = 0;
    int levels = 1;
    int format = 0;
    bool isCube = false;

private:
    size_t LevelBytes(int level) const;
    size_t FaceBytes() const;

    ByteView pixels_;
    bool rowsAreWords_ = false; // each is filled up to four bytes
};
