#include "core/kfs_directory.h"

#include "core/fatal_error.h"
#include "core/kfs_format.h"

#include <algorithm>
#include <bit>
#include <limits>

namespace
{
// Eight characters as a number, ignoring case and the kind of slash.
uint64_t Folded(const char* characters)
{
    constexpr uint64_t kEach = 0x0101010101010101;
    uint64_t word;
    std::memcpy(&word, characters, sizeof word);
    word |= 0x20 * kEach;
    // Backslashes are 0 here, and the only bytes whose high bit stays clear in the sum.
    const uint64_t difference = word ^ ('\\' | 0x20) * kEach;
    const uint64_t others = ((difference & 0x7F * kEach) + 0x7F * kEach) | difference;
    const uint64_t backslashes = ~others >> 7 & kEach;
    return word ^ backslashes * (('\\' | 0x20) ^ '/');
}

uint32_t HashOf(std::string_view name)
{
    uint64_t hash = name.size();
    const auto add = [&hash](const char* characters)
    {
        hash = (hash ^ Folded(characters)) * 0x9E3779B97F4A7C15;
        hash ^= hash >> 32;
    };
    if (name.size() < 8)
    {
        char padded[8] = {};
        std::copy(name.begin(), name.end(), padded);
        add(padded);
        return static_cast<uint32_t>(hash);
    }
    for (size_t i = 0; i + 8 < name.size(); i += 8)
        add(&name[i]);
    add(name.data() + name.size() - 8);
    return static_cast<uint32_t>(hash);
}

char Normalized(char c)
{
    return c == '\\' ? '/' : c >= 'A' && c <= 'Z' ? static_cast<char>(c + 'a' - 'A') : c;
}

// The first comparison is for speed: most names are already normalised.
bool IsName(std::string_view name, std::string_view stored)
{
    return name == stored || std::ranges::equal(name, stored, {}, Normalized);
}
} // namespace

class KfsDirectoryReader
{
public:
    KfsDirectoryReader(KfsDirectory& directory, ByteView bytes, uint64_t archiveSize, const std::string& path)
        : directory_(directory), bytes_(bytes), in_(bytes, "KFS archive <" + path + ">"),
          archiveSize_(archiveSize)
    {
        if (const uint32_t size = in_.Read<KfsHeader>("header").numBuckets; size != KfsHeader::kNumBuckets)
            FatalError("KFS archive <%s> has invalid hash size (%d)", path.c_str(), size);
    }

    void Read()
    {
        const auto buckets = in_.ReadArray<KfsBucket>(KfsHeader::kNumBuckets, "buckets");
        offsets_ = in_.Read<KfsOffsets>("offsets");
        for (const KfsBucket& bucket : buckets)
        {
            if (bucket.numRecords == 0)
                continue; // then its offset is undefined
            in_.Seek(kKfsOffsetsPlace + offsets_.records + bucket.firstRecord, "records");
            for (uint32_t i = 0; i < bucket.numRecords; ++i)
                ReadRecord();
        }
    }

private:
    uint32_t NumEntries() const { return static_cast<uint32_t>(directory_.entries_.size()); }

    void ReadRecord()
    {
        // If buckets shared records, they could exhaust memory.
        if (NumEntries() == in_.Size() / sizeof(KfsFileRecord))
            in_.Refuse("expected at most %u files", NumEntries());

        const auto record = in_.Read<KfsFileRecord>("record");
        KfsEntry entry;
        entry.offset = record.offset;
        entry.size = record.size;
        entry.isCompressed = record.flags & KfsFileRecord::kCompressed;
        entry.storedSize = entry.isCompressed ? record.storedSize : record.size;
        entry.firstCopy = static_cast<uint32_t>(directory_.copies_.size());
        entry.numCopies = record.numCopies;
        CheckPlace(entry, entry.offset);
        for (const uint32_t copy : in_.ReadArray<uint32_t>(record.numCopies, "copies"))
        {
            CheckPlace(entry, copy);
            directory_.copies_.push_back(copy);
        }

        std::string& names = directory_.names_;
        names += NamePart(record.folderName);
        names += '/';
        names += NamePart(record.fileName);
        directory_.nameStarts_.push_back(static_cast<uint32_t>(names.size()));
        directory_.entries_.push_back(entry);
    }

    void CheckPlace(const KfsEntry& entry, uint64_t offset) const
    {
        // Streams use int positions.
        if (std::max(entry.size, entry.storedSize) > std::numeric_limits<int32_t>::max() ||
            offset + entry.storedSize > archiveSize_)
            in_.Refuse("expected a file's %u bytes at %llu, but the archive ends at %llu", entry.storedSize,
                       static_cast<unsigned long long>(offset),
                       static_cast<unsigned long long>(archiveSize_));
    }

    // Many files share a folder, so each part is only decoded once.
    const std::string& NamePart(uint16_t index)
    {
        if (index >= parts_.size())
            parts_.resize(index + 1);
        std::string& part = parts_[index];
        if (part.empty())
        {
            const auto length = At<uint16_t>(offsets_.nameLengths, index, "name length");
            const auto start = At<uint32_t>(offsets_.nameOffsets, index, "name offset");
            if (length > kKfsLongestName)
                in_.Refuse("expected a name of at most %zu characters, got %u", kKfsLongestName, length);
            size_t bit = 8 * (kKfsOffsetsPlace + offsets_.codedNames + start);
            for (unsigned i = 0; i < length; ++i)
                part += DecodeCharacter(bit);
        }
        return part;
    }

    // A 0 bit leads to the entry named by the current one, a 1 bit to the entry after it.
    char DecodeCharacter(size_t& bit)
    {
        size_t node = 0;
        // No path is longer than the tree, except in a cycle.
        for (size_t steps = 0; steps < 512; ++steps)
        {
            const auto entry = At<int16_t>(offsets_.nameTree, node, "name tree");
            if (entry < 0)
                return static_cast<char>(entry & 0xFF);
            if (bit / 8 >= bytes_.size())
                in_.Refuse("expected a name, but the directory ends");
            const bool isSet = static_cast<uint8_t>(bytes_[bit / 8]) >> bit % 8 & 1;
            node = isSet ? node + 1 : entry;
            ++bit;
        }
        in_.Refuse("the name tree runs in a circle");
    }

    template <typename T> T At(uint64_t table, size_t index, const char* what) const
    {
        const uint64_t place = kKfsOffsetsPlace + table + index * sizeof(T);
        if (place + sizeof(T) > bytes_.size())
            in_.Refuse("expected a %s at %llu", what, static_cast<unsigned long long>(place));
        T value;
        std::memcpy(&value, &bytes_[place], sizeof value);
        return value;
    }

    KfsDirectory& directory_;
    ByteView bytes_;
    ByteReader in_;
    uint64_t archiveSize_;
    KfsOffsets offsets_;
    std::vector<std::string> parts_;
};

KfsDirectory::KfsDirectory(ByteView bytes, uint64_t archiveSize, const std::string& archivePath)
{
    KfsDirectoryReader(*this, bytes, archiveSize, archivePath).Read();
    FillSlots();
}

void KfsDirectory::FillSlots()
{
    slots_.resize(std::bit_ceil(entries_.size() * 3 / 2 + 1));
    const size_t mask = slots_.size() - 1;
    for (uint32_t entry = 0; entry < entries_.size(); ++entry)
    {
        const uint32_t hash = HashOf(NameOf(entry));
        size_t slot = hash & mask;
        while (slots_[slot].entry != kFree)
            slot = (slot + 1) & mask;
        slots_[slot] = {hash, entry};
    }
}

std::string_view KfsDirectory::NameOf(uint32_t entry) const
{
    return {names_.data() + nameStarts_[entry], nameStarts_[entry + 1] - nameStarts_[entry]};
}

const KfsEntry* KfsDirectory::Find(std::string_view name) const
{
    const uint32_t hash = HashOf(name);
    const size_t mask = slots_.size() - 1;
    for (size_t slot = hash & mask; slots_[slot].entry != kFree; slot = (slot + 1) & mask)
        if (slots_[slot].hash == hash && IsName(name, NameOf(slots_[slot].entry)))
            return &entries_[slots_[slot].entry];
    return nullptr;
}

uint32_t KfsDirectory::NearestCopy(const KfsEntry& entry, uint32_t position) const
{
    // Distances are unsigned, so anything behind the position counts as very far.
    uint32_t nearest = entry.offset;
    for (uint32_t i = entry.firstCopy; i < entry.firstCopy + entry.numCopies; ++i)
        if (copies_[i] - position < nearest - position)
            nearest = copies_[i];
    return nearest;
}
