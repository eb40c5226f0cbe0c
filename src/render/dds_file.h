#pragma once

#include "core/byte_reader.h"

#include <optional>

// A DDS file: the mipmap levels of a texture, or of each face of a cube map, in one of the engine's pixel
// formats.
class DdsFile
{
public:
    // Nothing if it is no DDS file, or holds less than its header says.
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
    bool rowsAreWords_ = false; // rows are padded to a multiple of four bytes
};
