#pragma once

#include "core/kfs_archive.h"
#include "core/stream.h"

#include <memory>
#include <string_view>
#include <vector>

// The mounted archives. Files in later archives hide those of the same name in earlier ones.
class KfsManager
{
public:
    void AddArchive(const std::string& path);

    bool HasFile(std::string_view name) const { return FindFile(name).entry != nullptr; }
    // Null if no archive has the file. Too many open files end the program, so close them early.
    std::unique_ptr<KCORE::Stream> Open(std::string_view name) const;
    // Lets the system read ahead for a file that will be opened soon.
    void HintNextFile(std::string_view name) const;

    static constexpr int kMostOpenFiles = 3;

private:
    struct Found
    {
        const std::shared_ptr<const KfsArchive>* archive = nullptr;
        const KfsEntry* entry = nullptr;
    };
    Found FindFile(std::string_view name) const;

    std::vector<std::shared_ptr<const KfsArchive>> archives_;
};
