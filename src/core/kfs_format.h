#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

// An archive begins with its directory: this header, the buckets of a hash table, and five offsets, followed
// in any order by the file records and the tables for names. A name is a folder, '/', and a file name. Each
// part is stored once, in Huffman code. The data of the files follows, either raw or as zlib streams.
struct KfsHeader
{
    static constexpr uint32_t kId = 0x3173666B; // "kfs1"
    static constexpr uint32_t kEnciphered = 0x80000000;
    static constexpr uint32_t kNumBuckets = 997;

    uint32_t id = kId;
    uint32_t unused = 0;
    uint32_t directorySize = 0; // includes this header; bit 31 means that the rest is encrypted
    uint32_t numFiles = 0;
    uint32_t numBuckets = kNumBuckets;
};

// The records of a bucket are consecutive.
struct KfsBucket
{
    uint32_t firstRecord = 0; // relative to the first of all records
    uint32_t numRecords = 0;
};

// All relative to the start of this structure.
struct KfsOffsets
{
    uint32_t records = 0;
    uint32_t nameOffsets = 0; // 32 bits for each part: offset into the coded names
    uint32_t nameLengths = 0; // 16 bits for each part
    uint32_t nameTree = 0;
    uint32_t codedNames = 0;
};

// Followed by the offsets of any copies of the data.
struct KfsFileRecord
{
    static constexpr uint8_t kCompressed = 1;

    uint8_t flags = 0;
    uint8_t numCopies = 0;
    uint16_t unused = 0;
    uint32_t offset = 0;
    uint32_t size = 0;
    uint32_t storedSize = 0;
    uint32_t alsoUnused = 0;
    uint16_t folderName = 0;
    uint16_t fileName = 0;
};

constexpr size_t kKfsBucketsPlace = sizeof(KfsHeader);
constexpr size_t kKfsOffsetsPlace = kKfsBucketsPlace + KfsHeader::kNumBuckets * sizeof(KfsBucket);

constexpr size_t kKfsLongestName = 259;

static_assert(sizeof(KfsHeader) == 20 && kKfsOffsetsPlace == 7996 && sizeof(KfsFileRecord) == 24);

// The bucket for a name in lower case with '/'. Only some characters of long names count.
inline uint32_t KfsNameHash(std::string_view normalizedName)
{
    uint32_t hash = static_cast<uint32_t>(normalizedName.size());
    const size_t step = normalizedName.size() / 32 + 1;
    for (size_t i = normalizedName.size(); i >= step; i -= step)
        hash ^= (hash << 5) + (hash >> 2) + static_cast<uint8_t>(normalizedName[i - 1]);
    return hash % KfsHeader::kNumBuckets;
}
