#pragma once

#include "core/byte_reader.h"

#include <string>
#include <string_view>
#include <vector>

enum class Packing
{
    Compressed,
    Stored, // for files that the game streams in the background
};

// The files of the data set as they are made. Paths are the game's own: "data/menu/copyright.tga".
class DataSet
{
public:
    virtual ~DataSet() = default;
    virtual void Add(const std::string& path, Bytes bytes, Packing packing = Packing::Compressed) = 0;

    // Reads a hand-written file from content/: "database/hud.txt". A step runs again when anything changes
    // that it has read through these two functions.
    virtual Bytes Source(const std::string& path) = 0;
    // Every file below the folder, sorted.
    virtual std::vector<std::string> SourcesIn(const std::string& folder) = 0;
};

Bytes ToBytes(std::string_view text);

// Each file in builder/steps/ defines this function and becomes a program of its own, so that the build runs
// the steps in parallel and repeats only those that changed.
void MakeFiles(DataSet& files);
