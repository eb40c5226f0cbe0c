#pragma once

#include "core/byte_reader.h"

#include <filesystem>
#include <functional>

// What the builder's small programs share: errors go to the build's output, not into a
// message box, and files are whole or the program ends.
int RunInBuild(const std::function<void()>& work);

Bytes ReadWholeFile(const std::filesystem::path& path);
void WriteFileOfBuild(const std::filesystem::path& path, ByteView bytes);
