#include "writers/kfs_writer.h"

#include "core/fatal_error.h"
#include "core/file.h"
#include "core/kfs_format.h"
#include "writers/byte_writer.h"
#include "writers/huffman_code.h"

#include <algorithm>
#include <limits>
#include <map>
#include <string_view>
#include <unordered_map>
#include <zlib.h>

namespace
{
class KfsWriter
{
public:
    explicit KfsWriter(std::span<const KfsFile> files) : files_(files)
    {
        for (const KfsFile& file : files)
            AddName(file);
        std::ranges::sort(entries_, {},
                          [](const Entry& entry) { return std::pair(entry.bucket, entry.name); });
        const auto twin = std::ranges::adjacent_find(entries_, {}, &Entry::name);
        if (twin != entries_.end())
            FatalError("'%s' is in the archive twice", twin->name.c_str());
    }

    Bytes Write()
    {
        out_.Write(KfsHeader{.numFiles = static_cast<uint32_t>(files_.size())});
        out_.WriteArray<KfsBucket>(std::vector<KfsBucket>(KfsHeader::kNumBuckets));
        out_.Write(KfsOffsets{});
        KfsOffsets offsets;
        offsets.records = Place();
        WriteRecords();
        WriteNames(offsets);
        out_.Patch(kKfsOffsetsPlace, offsets);
        out_.Patch(offsetof(KfsHeader, directorySize), static_cast<uint32_t>(out_.Size()));
        WriteData();
        return out_.Take();
    }

private:
    struct Entry
    {
        std::string name;
        uint32_t bucket;
        const KfsFile* file;
        uint16_t folderName, fileName;
        size_t place = 0; // of its record
    };

    void AddName(const KfsFile& file)
    {
        const std::string name = NormalizePath(file.path, PathForm::Archive);
        const size_t slash = name.rfind('/');
        if (slash == std::string::npos || name.size() > kKfsLongestName)
            FatalError("'%s' cannot be in an archive: expected a folder and at most %zu characters",
                       name.c_str(), kKfsLongestName);
        entries_.push_back({name, KfsNameHash(name), &file, IndexOfPart(name.substr(0, slash)),
                            IndexOfPart(name.substr(slash + 1))});
    }

    uint16_t IndexOfPart(const std::string& part)
    {
        const auto [found, isNew] = partIndices_.try_emplace(part, parts_.size());
        if (isNew)
            parts_.push_back(part);
        if (found->second > std::numeric_limits<uint16_t>::max())
            FatalError("An archive has room for 65536 different names of folders and files");
        return static_cast<uint16_t>(found->second);
    }

    uint32_t Place() const { return static_cast<uint32_t>(out_.Size() - kKfsOffsetsPlace); }

    void WriteRecords()
    {
        const size_t start = out_.Size();
        std::vector<KfsBucket> buckets(KfsHeader::kNumBuckets);
        for (Entry& entry : entries_)
        {
            KfsBucket& bucket = buckets[entry.bucket];
            if (bucket.numRecords++ == 0)
                bucket.firstRecord = static_cast<uint32_t>(out_.Size() - start);
            entry.place = out_.Size();
            out_.Write(
                KfsFileRecord{.flags = entry.file->isCompressed ? KfsFileRecord::kCompressed : uint8_t{0},
                              .numCopies = entry.file->numCopies,
                              .size = entry.file->size,
                              .storedSize = static_cast<uint32_t>(entry.file->stored.size()),
                              .folderName = entry.folderName,
                              .fileName = entry.fileName});
            out_.WriteArray<uint32_t>(std::vector<uint32_t>(entry.file->numCopies));
        }
        for (size_t i = 0; i < buckets.size(); ++i)
            out_.Patch(kKfsBucketsPlace + i * sizeof(KfsBucket), buckets[i]);
    }

    void WriteNames(KfsOffsets& offsets)
    {
        ByteWriter all, coded;
        for (const std::string& part : parts_)
            all.WriteText(part);
        const HuffmanCode code(all.Take(), true);
        offsets.nameOffsets = Place();
        for (const std::string& part : parts_)
        {
            out_.Write(static_cast<uint32_t>(coded.Size()));
            std::vector<bool> bits;
            code.Encode(std::as_bytes(std::span(part)), bits);
            coded.WriteBytes(PackBits(bits));
        }
        offsets.nameLengths = Place();
        for (const std::string& part : parts_)
            out_.Write(static_cast<uint16_t>(part.size()));
        offsets.nameTree = Place();
        out_.WriteArray<int16_t>(code.Tree());
        offsets.codedNames = Place();
        out_.WriteBytes(coded.Take());
        out_.PadTo(4);
    }

    void WriteData()
    {
        std::ranges::sort(entries_, {}, &Entry::file);
        std::unordered_map<std::string_view, uint32_t> written; // identical data is stored once
        for (const Entry& entry : entries_)
        {
            const std::string_view bytes(reinterpret_cast<const char*>(entry.file->stored.data()),
                                         entry.file->stored.size());
            const auto [known, isNew] = written.try_emplace(bytes, static_cast<uint32_t>(out_.Size()));
            if (!isNew && entry.file->numCopies == 0)
            {
                out_.Patch(entry.place + offsetof(KfsFileRecord, offset), known->second);
                continue;
            }
            for (size_t copy = 0; copy <= entry.file->numCopies; ++copy)
            {
                if (out_.Size() + entry.file->stored.size() > std::numeric_limits<uint32_t>::max())
                    FatalError("The archive would be larger than 4 GB");
                const size_t place = copy == 0 ? entry.place + offsetof(KfsFileRecord, offset)
                                               : entry.place + sizeof(KfsFileRecord) + (copy - 1) * 4;
                out_.Patch(place, static_cast<uint32_t>(out_.Size()));
                out_.WriteBytes(entry.file->stored);
            }
        }
    }

    std::span<const KfsFile> files_;
    std::vector<Entry> entries_; // sorted by bucket, then by the data's order
    std::vector<std::string> parts_;
    std::map<std::string, size_t> partIndices_;
    ByteWriter out_;
};
} // namespace

KfsFile StoredFile(std::string path, Bytes bytes)
{
    const auto size = static_cast<uint32_t>(bytes.size());
    return {std::move(path), std::move(bytes), size};
}

KfsFile CompressedFile(std::string path, ByteView bytes)
{
    uLongf size = compressBound(bytes.size());
    Bytes packed(size);
    const auto* source = reinterpret_cast<const Bytef*>(bytes.data());
    constexpr int kEffort = 4; // level 6 takes 2.5 times as long and saves another 5%
    if (compress2(reinterpret_cast<Bytef*>(packed.data()), &size, source, bytes.size(), kEffort) != Z_OK)
        FatalError("zlib cannot compress '%s'", path.c_str());
    packed.resize(size);
    return {std::move(path), std::move(packed), static_cast<uint32_t>(bytes.size()), true};
}

Bytes WriteKfs(std::span<const KfsFile> files)
{
    return KfsWriter(files).Write();
}
