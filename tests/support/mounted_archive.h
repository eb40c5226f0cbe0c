#pragma once

#include "core/file.h"
#include "support/work_folder.h"

#include <string>

// The data set's archive, next to the folder that the test program was started in.
inline std::string DataSetPath()
{
    return WorkFolder::StartFolder() / "../demo.kfs";
}

// The game reads from this archive for as long as the object lives.
class MountedArchive
{
public:
    explicit MountedArchive(const std::string& path = DataSetPath())
    {
        KCORE::File::UseKFS(nullptr);
        KCORE::File::UseKFS(path.c_str());
    }
    ~MountedArchive() { KCORE::File::UseKFS(nullptr); }
    MountedArchive(const MountedArchive&) = delete;
    MountedArchive& operator=(const MountedArchive&) = delete;
};
