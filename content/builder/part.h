#pragma once

#include "writers/kfs_writer.h"

#include <string>
#include <vector>

// The output of one step, kept in a single file until it is packed.
using Part = std::vector<KfsFile>;

Bytes WritePart(const Part& part);
Part ReadPart(ByteView bytes, const std::string& name);

// Joins all parts into one list, sorted by path. If two steps make the same file, the program ends and names
// both.
std::vector<KfsFile> Merge(std::vector<std::pair<std::string, Part>> parts);
