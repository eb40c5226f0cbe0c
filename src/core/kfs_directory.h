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
    uint32_t firstCopy = 0; // the same data at other offsets, among the directory's copies
    uint32_t numCopies = 0;
};

// What an archive holds, spelled out and checked.
class KfsDirectory
{
public:
    KfsDirectory() = default;
    // The directory's bytes, deciphered. What lies outside of them, or of the archive,
    // ends the program.
    KfsDirectory(ByteView bytes, uint64_t archiveSize, const std::string& archivePath);

    // Null when there is none. Neither case nor the kind of slash matters.
    const KfsEntry* Find(std::string_view name) const;
    uint32_t CountFiles() const { return static_cast<uint32_t>(entries_.size()); }
    std::string_view NameOf(uint32_t entry) const; // in lower case, with '/'
    // Of the places that hold the entry's data, the first one from `position` on.
    uint32_t NearestCopy(const KfsEntry& entry, uint32_t position) const;

private:
    friend class KfsDirectoryReader;

    // The archive's own hash table takes its names apart; this one finds them whole. An
    // entry lies at its hash's slot or at the next that was free.
    struct Slot
    {
        uint32_t hash = 0;
        uint32_t entry = kFree;
    };
    static constexpr uint32_t kFree = UINT32_MAX;
    void FillSlots();

    std::vector<Slot> slots_; // a power of two, a third of them free
    std::vector<KfsEntry> entries_;
    std::string names_;                      // of all entries, one after another
    std::vector<uint32_t> nameStarts_ = {0}; // and the last one's end
    std::vector<uint32_t> copies_;
};
