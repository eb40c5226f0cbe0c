#pragma once

#include "core/file.h"

#include <filesystem>
#include <string>

// The game reads from this archive for as long as the object lives: by default from the data set next to the
// tests' folder.
class MountedArchive
{
public:
    explicit MountedArchive(const std::string& path = "../demo.kfs")
    {
        KCORE::File::UseKFS(nullptr);
        KCORE::File::UseKFS(std::filesystem::absolute(path).c_str());
    }
    ~MountedArchive() { KCORE::File::UseKFS(nullptr); }
    MountedArchive(const MountedArchive&) = delete;
    MountedArchive& operator=(const MountedArchive&) = delete;
};
