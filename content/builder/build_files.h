#pragma once

#include "core/byte_reader.h"

#include <filesystem>

Bytes ReadWholeFile(const std::filesystem::path& path);
void WriteFileOfBuild(const std::filesystem::path& path, ByteView bytes);
