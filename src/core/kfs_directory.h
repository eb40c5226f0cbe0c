#pragma once

#include "core/byte_reader.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// One file of an archive.
struct KfsEntry
{
    uint32_t offset = 0; // of the data in the archive
    uint32_t size = 0;   // as the game sees it
    uint32_t storedSize = 0;
    bool isCompressed = false;
    uint32_t name = 0; // its first character among the directory's names
    uint32_t nameLength = 0;
    uint32_t firstCopy = 0; // the same data at other offsets, among the directory's copies
    uint32_t numCopies = 0;
};

// What an archive holds, spelled out and checked. The hash table stays the archive's own.
class KfsDirectory
{
public:
    KfsDirectory() = default;
    // The directory's bytes, deciphered. What lies outside of them, or of the archive,
    // ends the program.
    KfsDirectory(ByteView bytes, uint64_t archiveSize, const std::string& archivePath);

    // Null when there is none. The name is in lower case with '/'.
    const KfsEntry* Find(std::string_view normalizedName) const;
    // Of the places that hold the entry's data, the first one from `position` on.
    uint32_t NearestCopy(const KfsEntry& entry, uint32_t position) const;

private:
    friend class KfsDirectoryReader;

    std::vector<uint32_t> firstInBucket_; // and one more, for the last one's end
    std::vector<uint32_t> hashes_;        // of each entry's name
    std::vector<KfsEntry> entries_;
    std::vector<uint32_t> copies_;
    std::string names_;
};
