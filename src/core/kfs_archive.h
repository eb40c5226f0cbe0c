#pragma once

#include "core/file_descriptor.h"
#include "core/kfs_directory.h"

#include <optional>

// A mounted archive: its directory, and its open file.
class KfsArchive
{
public:
    explicit KfsArchive(const std::string& path);

    const KfsDirectory& Directory() const { return directory_; }
    // Where to read the entry. If there are copies, picks the next one after the last read.
    uint32_t PlaceOf(const KfsEntry& entry) const { return directory_.NearestCopy(entry, lastRead_); }

    // Reads all bytes, or ends the program.
    void Read(void* destination, size_t size, uint32_t offset) const;

    // Asks the system to read ahead, without waiting.
    void Announce(uint32_t offset, size_t size) const;
    // Reads whatever is available, perhaps nothing. Empty if the system cannot tell.
    std::optional<size_t> ReadWhatIsThere(void* destination, size_t size, uint32_t offset) const;

private:
    Bytes ReadDirectory(uint64_t archiveSize) const;

    std::string path_;
    FileDescriptor file_;
    KfsDirectory directory_;
    mutable uint32_t lastRead_ = 0;
};
