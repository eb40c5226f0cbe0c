#pragma once

#include "core/byte_reader.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// One file in an archive.
struct KfsEntry
{
    uint32_t offset = 0; // of the data, within the archive
    uint32_t size = 0;   // uncompressed
    uint32_t storedSize = 0;
    bool isCompressed = false;
    uint32_t firstCopy = 0; // the same data at other offsets, as indices into the directory's copies
    uint32_t numCopies = 0;
};

// The contents of an archive, decoded and checked.
class KfsDirectory
{
public:
    KfsDirectory() = default;
    // Takes the deciphered bytes. If anything lies outside them or the archive, it ends the program.
    KfsDirectory(ByteView bytes, uint64_t archiveSize, const std::string& archivePath);

    // Null if there is none. Case and the kind of slash do not matter.
    const KfsEntry* Find(std::string_view name) const;
    uint32_t CountFiles() const { return static_cast<uint32_t>(entries_.size()); }
    std::string_view NameOf(uint32_t entry) const; // in lower case, with '/'
    // Of all copies of the entry's data, the first at or after `position`.
    uint32_t NearestCopy(const KfsEntry& entry, uint32_t position) const;

private:
    friend class KfsDirectoryReader;

    // The archive's own hash table stores names in parts; this one finds them whole. An entry is in the slot
    // of its hash, or in the next free one.
    struct Slot
    {
        uint32_t hash = 0;
        uint32_t entry = kFree;
    };
    static constexpr uint32_t kFree = UINT32_MAX;
    void FillSlots();

    std::vector<Slot> slots_; // size is a power of two, at least a third free
    std::vector<KfsEntry> entries_;
    std::string names_;                      // of all entries, concatenated
    std::vector<uint32_t> nameStarts_ = {0}; // and the end of the last one
    std::vector<uint32_t> copies_;
};
