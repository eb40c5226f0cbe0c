#pragma once

#include "writers/kfs_writer.h"

#include <string>
#include <vector>

// What one step made, in one file between the step and the packer.
using Part = std::vector<KfsFile>;

Bytes WritePart(const Part& part);
Part ReadPart(ByteView bytes, const std::string& name);

// All parts as one list, sorted by path. Two steps that make the same file end the program with both names.
std::vector<KfsFile> Merge(std::vector<std::pair<std::string, Part>> parts);
