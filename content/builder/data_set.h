#pragma once

#include "core/byte_reader.h"

#include <string>
#include <string_view>
#include <vector>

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

    // What is written by hand lies in content/: "database" names content/database. A step runs
    // again when something changes that it has read through these two.
    virtual Bytes Source(const std::string& path) = 0;
    // Every file below the folder, sorted.
    virtual std::vector<std::string> SourcesIn(const std::string& folder) = 0;
};

Bytes ToBytes(std::string_view text);

// Each file in builder/steps/ defines this function and becomes a small program of its own, so
// that the build runs the steps side by side and repeats only those that changed.
void MakeFiles(DataSet& files);
