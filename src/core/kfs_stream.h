#pragma once

#include "core/kfs_archive.h"
#include "core/stream.h"

#include <memory>
#include <string>

namespace KCORE
{
// An entry of an archive. It only seeks forward, because of compressed data.
class KfsStream final : public Stream
{
public:
    KfsStream(std::shared_ptr<const KfsArchive> archive, const KfsEntry& entry, std::string_view name);
    ~KfsStream() override;
    static int NumOpen() { return numOpen; }

    // After this many polls without data, a fetch waits for the disk. Tests whose clock runs faster than the
    // machine's wait at once.
    static inline int mostEmptyPolls = 100;

    size_t Write(const void*, size_t) override { return 0; }
    int Seek(int offset, int origin) override;
    bool IsCompressed() const override { return entry_.isCompressed; }
    // Returns the bytes as stored, so a compressed entry stays compressed.
    void Fetch(void* destination, int offset, int size) override;
    void CancelFetch() override { fetch_ = {}; }
    bool IsFetchDone() override;

private:
    // A background read that has not finished.
    struct PendingFetch
    {
        std::byte* destination = nullptr;
        uint32_t offset = 0;
        size_t left = 0;
        int emptyPolls = 0;
    };

    static inline int numOpen = 0;

    size_t ReadNext(std::byte* destination, size_t size, int position) override;
    bool InflateWhole(std::byte* destination) const;
    void Inflate(std::byte* destination, size_t size);
    void FillInput();

    const std::shared_ptr<const KfsArchive> archive_;
    const KfsEntry entry_;
    const std::string name_; // for messages
    const uint32_t place_;
    PendingFetch fetch_;

    struct Inflater;
    std::unique_ptr<Inflater> inflater_; // once reading a compressed entry has started
};
} // namespace KCORE
