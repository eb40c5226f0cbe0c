#pragma once

#include "core/byte_reader.h"

#include <filesystem>
#include <functional>

// Runs one of the builder's programs: errors go to the build's output instead of a message box.
int RunInBuild(const std::function<void()>& work);

Bytes ReadWholeFile(const std::filesystem::path& path);
void WriteFileOfBuild(const std::filesystem::path& path, ByteView bytes);
