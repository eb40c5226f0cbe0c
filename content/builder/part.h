#pragma once

#include "builder/data_set.h"

#include <cstdint>
#include <string>
#include <vector>

// One file of the data set on its way from a step to the archive.
struct PartFile
{
    std::string path;
    uint32_t size = 0; // of the file as the game sees it
    bool isCompressed = false;
    bool isStandIn = false;
    Bytes stored;
};

// What one step made, in one file between the step and the packer.
using Part = std::vector<PartFile>;

Bytes WritePart(const Part& part);
Part ReadPart(ByteView bytes, const std::string& name);
