#pragma once

#include "core/byte_reader.h"

#include <string>

enum class Packing
{
    Compressed,
    Stored, // for what the game fetches in the background: it gets the stored bytes
};

// The files of the data set while it is being made. Paths are the game's own:
// "data/menu/copyright.tga".
class DataSet
{
public:
    virtual ~DataSet() = default;
    virtual void Add(const std::string& path, Bytes bytes, Packing packing = Packing::Compressed) = 0;
};
