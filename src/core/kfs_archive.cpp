#include "core/kfs_archive.h"

#include "core/block_tea.h"
#include "core/fatal_error.h"
#include "core/file.h"
#include "core/kfs_format.h"
#include "platform/disk.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/stat.h>
#include <sys/uio.h>
#include <unistd.h>

namespace
{
constexpr size_t kEncipheredPlace = 16;

// The key is not in the program, but in a 16-byte file next to the archive: "demo.kfs.key".
void Decipher(std::span<std::byte> bytes, const std::string& archivePath)
{
    const Bytes file = KCORE::File::ReadAll(archivePath + ".key", KCORE::OPEN_DISK_ONLY);
    const auto key = ByteReader(file, archivePath + ".key").Read<BlockTeaKey>("key");
    std::vector<uint32_t> words(bytes.size() / sizeof(uint32_t));
    std::memcpy(words.data(), bytes.data(), words.size() * sizeof(uint32_t));
    DecipherBlockTea(words, key);
    std::memcpy(bytes.data(), words.data(), words.size() * sizeof(uint32_t));
}
} // namespace

KfsArchive::KfsArchive(const std::string& path)
    : path_(path), file_(open(platform::FindFile(path).c_str(), O_RDONLY | O_CLOEXEC))
{
    if (!file_.IsOpen())
        FatalError("Failed to open KFS archive: %s", path.c_str());
    struct stat status = {};
    if (fstat(file_.Get(), &status) != 0)
        FatalError("Could not query file size for KFS archive: %s", path.c_str());
    directory_ = KfsDirectory(ReadDirectory(status.st_size), status.st_size, path);
}

Bytes KfsArchive::ReadDirectory(uint64_t archiveSize) const
{
    KfsHeader header{.id = 0};
    if (archiveSize >= sizeof header)
        Read(&header, sizeof header, 0);
    if (header.id != KfsHeader::kId)
        FatalError("KFS archive <%s> has invalid id", path_.c_str());
    const uint32_t size = header.directorySize & ~KfsHeader::kEnciphered;
    if (size > archiveSize)
        FatalError("KFS archive <%s>: expected a directory of %u bytes, but there are %llu in all",
                   path_.c_str(), size, static_cast<unsigned long long>(archiveSize));

    Bytes bytes((size + 3) / 4 * 4);
    Read(bytes.data(), std::min<uint64_t>(bytes.size(), archiveSize), 0);
    if (header.directorySize & KfsHeader::kEnciphered)
        Decipher(std::span(bytes).subspan(kEncipheredPlace), path_);
    return bytes;
}

void KfsArchive::Read(void* destination, size_t size, uint32_t offset) const
{
    KCORE::CallIoWaitCallback();
    lastRead_ = offset;
    size_t done = 0;
    while (done < size)
    {
        const ssize_t count = pread(file_.Get(), static_cast<std::byte*>(destination) + done, size - done,
                                    uint64_t{offset} + done);
        if (count <= 0)
            FatalError("KFS: Fatal I/O error (%d) when reading %zu bytes from offset %u.",
                       count < 0 ? errno : 0, size, offset);
        done += count;
    }
}

void KfsArchive::Announce(uint32_t offset, size_t size) const
{
    posix_fadvise(file_.Get(), offset, static_cast<off_t>(size), POSIX_FADV_WILLNEED);
}

std::optional<size_t> KfsArchive::ReadWhatIsThere(void* destination, size_t size, uint32_t offset) const
{
    const iovec target = {destination, size};
    const ssize_t count = preadv2(file_.Get(), &target, 1, offset, RWF_NOWAIT);
    if (count >= 0)
        return count;
    return errno == EAGAIN ? std::optional<size_t>(0) : std::nullopt;
}
