#pragma once

#include "core/kfs_archive.h"
#include "support/mounted_archive.h"

#include <functional>
#include <string>
#include <vector>

// The yardstick for loading: only the files, each read with one `pread` and decompressed with zlib.
class LoadedFiles
{
public:
    // Everything that `load` opens, as often as it does.
    explicit LoadedFiles(const std::function<void()>& load);

    void Read() const;

private:
    KfsArchive archive_{DataSetPath()};
    std::vector<KfsEntry> entries_;
};
