#pragma once

#include "core/file.h"

#include <string>

// The archive that the build has made.
std::string DataSetPath();

// The game reads from the data set for as long as the object lives.
class MountedArchive
{
public:
    MountedArchive()
    {
        KCORE::File::UseKFS(nullptr);
        KCORE::File::UseKFS(DataSetPath().c_str());
    }
    ~MountedArchive() { KCORE::File::UseKFS(nullptr); }
    MountedArchive(const MountedArchive&) = delete;
    MountedArchive& operator=(const MountedArchive&) = delete;
};
