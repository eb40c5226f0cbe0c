#include "core/kfs_stream.h"

#include "core/fatal_error.h"

#include <libdeflate.h>
#include <zlib.h>

namespace KCORE
{
namespace
{
// Large reads are split into blocks of this size, to keep loading screens moving.
constexpr size_t kLongestRead = 1 << 22;
} // namespace

// Decompresses an entry piece by piece.
struct KfsStream::Inflater
{
    Inflater() : input(std::make_unique_for_overwrite<Bytef[]>(kLongestInput))
    {
        if (const int code = inflateInit(&zlib); code != Z_OK)
            FatalError("inflateInit() failed: %s (%d)", zlib.msg ? zlib.msg : "", code);
    }
    ~Inflater() { inflateEnd(&zlib); }

    static constexpr uint32_t kLongestInput = 1 << 18; // zlib is faster with large pieces
    z_stream zlib = {};
    std::unique_ptr<Bytef[]> input;
    uint32_t consumed = 0; // in compressed bytes
};

KfsStream::KfsStream(std::shared_ptr<const KfsArchive> archive, const KfsEntry& entry, std::string_view name)
    : archive_(std::move(archive)), entry_(entry), name_(name), place_(archive_->PlaceOf(entry))
{
    size_ = static_cast<int>(entry.size);
    ++numOpen;
}

KfsStream::~KfsStream()
{
    --numOpen;
}

size_t KfsStream::ReadNext(std::byte* destination, size_t size, int position)
{
    size = std::min({size, static_cast<size_t>(size_ - position), kLongestRead});
    if (size == 0)
        return 0;
    if (!entry_.isCompressed)
        archive_->Read(destination, size, place_ + position);
    // If the fast path fails, the slow one reads the data again to report what is wrong.
    else if (size != entry_.size || !InflateWhole(destination))
        Inflate(destination, size);
    return size;
}

bool KfsStream::InflateWhole(std::byte* destination) const
{
    const auto stored = std::make_unique_for_overwrite<std::byte[]>(entry_.storedSize);
    archive_->Read(stored.get(), entry_.storedSize, place_);
    const std::unique_ptr<libdeflate_decompressor, decltype(&libdeflate_free_decompressor)> inflater(
        libdeflate_alloc_decompressor(), libdeflate_free_decompressor);
    return inflater && libdeflate_zlib_decompress(inflater.get(), stored.get(), entry_.storedSize,
                                                  destination, entry_.size, nullptr) == LIBDEFLATE_SUCCESS;
}

void KfsStream::Inflate(std::byte* destination, size_t size)
{
    if (!inflater_)
        inflater_ = std::make_unique<Inflater>();
    z_stream& zlib = inflater_->zlib;
    zlib.next_out = reinterpret_cast<Bytef*>(destination);
    zlib.avail_out = static_cast<uInt>(size);
    while (zlib.avail_out != 0)
    {
        if (zlib.avail_in == 0)
            FillInput();
        const bool isStarved = zlib.avail_in == 0;
        const int code = inflate(&zlib, Z_PARTIAL_FLUSH);
        const bool isFine = code == Z_OK || (code == Z_BUF_ERROR && !isStarved) ||
                            (code == Z_STREAM_END && zlib.avail_out == 0);
        if (!isFine && zlib.msg)
            FatalError("ZLib error (%d): %s in '%s'", code, zlib.msg, name_.c_str());
        // This also catches data that ends early, which would otherwise loop forever.
        if (!isFine)
            FatalError("ZLib error (%d): '%s' ends early", code, name_.c_str());
    }
}

void KfsStream::FillInput()
{
    const uint32_t size = std::min(Inflater::kLongestInput, entry_.storedSize - inflater_->consumed);
    archive_->Read(inflater_->input.get(), size, place_ + inflater_->consumed);
    inflater_->consumed += size;
    inflater_->zlib.next_in = inflater_->input.get();
    inflater_->zlib.avail_in = size;
}

int KfsStream::Seek(int offset, int origin)
{
    if (origin < SEEK_RELATIVE || origin > SEEK_FROM_END)
        return origin - 2;
    const int target = std::min(SeekTarget(offset, origin), size_);
    if (target > Tell() && !entry_.isCompressed)
        MoveTo(target);
    std::array<std::byte, 4096> dropped;
    while (target > Tell())
        Read(dropped.data(), std::min<size_t>(dropped.size(), target - Tell()));
    return origin == SEEK_ABSOLUTE ? 0 : Tell();
}

void KfsStream::Fetch(void* destination, int offset, int size)
{
    offset = std::clamp(offset, 0, static_cast<int>(entry_.storedSize));
    const int left = static_cast<int>(entry_.storedSize) - offset;
    fetch_ = {static_cast<std::byte*>(destination), place_ + offset,
              static_cast<size_t>(size == 0 ? left : std::min(size, left))};
    archive_->Announce(fetch_.offset, fetch_.left);
}

bool KfsStream::IsFetchDone()
{
    if (!fetch_.destination)
        return false;
    while (fetch_.left != 0)
    {
        std::optional<size_t> count =
            archive_->ReadWhatIsThere(fetch_.destination, fetch_.left, fetch_.offset);
        if (count == 0u && ++fetch_.emptyPolls < mostEmptyPolls)
            return false;
        if (count.value_or(0) == 0)
        {
            archive_->Read(fetch_.destination, fetch_.left, fetch_.offset);
            count = fetch_.left;
        }
        fetch_.destination += *count;
        fetch_.offset += static_cast<uint32_t>(*count);
        fetch_.left -= *count;
    }
    return true;
}
} // namespace KCORE
