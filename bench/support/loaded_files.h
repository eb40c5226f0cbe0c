#pragma once

#include "core/kfs_archive.h"

#include <functional>
#include <string>
#include <vector>

// The yardstick of loading: the files alone, each read with one `pread` and unpacked with zlib.
class LoadedFiles
{
public:
    // All that `load` opens, as often as it does.
    explicit LoadedFiles(const std::function<void()>& load);

    void Read() const;

private:
    KfsArchive archive_{DATA_SET};
    std::vector<KfsEntry> entries_;
};
