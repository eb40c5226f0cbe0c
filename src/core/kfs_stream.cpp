#include "core/kfs_stream.h"

#include "core/fatal_error.h"

namespace KCORE
{
namespace
{
// Large reads pause this often, so that a loading screen can move.
constexpr size_t kLongestRead = 1 << 22;

// After so many polls without a byte, waiting is better than asking again.
constexpr int kMostEmptyPolls = 100;
} // namespace

KfsStream::KfsStream(std::shared_ptr<const KfsArchive> archive, const KfsEntry& entry, std::string_view name)
    : archive_(std::move(archive)), entry_(entry), name_(name), place_(archive_->PlaceOf(entry))
{
    size_ = static_cast<int>(entry.size);
    if (entry.isCompressed)
    {
        input_ = std::make_unique_for_overwrite<Bytef[]>(std::min(kLongestInput, entry.storedSize));
        if (const int code = inflateInit(&zlib_); code != Z_OK)
            FatalError("inflateInit() failed: %s (%d)", zlib_.msg ? zlib_.msg : "", code);
    }
    ++numOpen;
}

KfsStream::~KfsStream()
{
    if (entry_.isCompressed)
        inflateEnd(&zlib_);
    --numOpen;
}

size_t KfsStream::ReadNext(std::byte* destination, size_t size, int position)
{
    size = std::min({size, static_cast<size_t>(size_ - position), kLongestRead});
    if (size == 0)
        return 0;
    if (entry_.isCompressed)
        Inflate(destination, size);
    else
        archive_->Read(destination, size, place_ + position);
    return size;
}

void KfsStream::Inflate(std::byte* destination, size_t size)
{
    zlib_.next_out = reinterpret_cast<Bytef*>(destination);
    zlib_.avail_out = static_cast<uInt>(size);
    while (zlib_.avail_out != 0)
    {
        if (zlib_.avail_in == 0)
            FillInput();
        const bool isStarved = zlib_.avail_in == 0;
        const int code = inflate(&zlib_, Z_PARTIAL_FLUSH);
        const bool isFine = code == Z_OK || (code == Z_BUF_ERROR && !isStarved) ||
                            (code == Z_STREAM_END && zlib_.avail_out == 0);
        if (!isFine && zlib_.msg)
            FatalError("ZLib error (%d): %s in '%s'", code, zlib_.msg, name_.c_str());
        // Also data that ends before the entry's size, which would deliver nothing for ever.
        if (!isFine)
            FatalError("ZLib error (%d): '%s' ends early", code, name_.c_str());
    }
}

void KfsStream::FillInput()
{
    const uint32_t size = std::min(kLongestInput, entry_.storedSize - consumed_);
    archive_->Read(input_.get(), size, place_ + consumed_);
    consumed_ += size;
    zlib_.next_in = input_.get();
    zlib_.avail_in = size;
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
        if (count == 0u && ++fetch_.emptyPolls < kMostEmptyPolls)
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
