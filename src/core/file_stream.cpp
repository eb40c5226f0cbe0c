/*
 * Reads and writes a disk file at explicit positions with pread and pwrite, so the descriptor's
 * own offset plays no part. The base class keeps the position and the buffer, and ReadNext fills
 * in the data.
 */
#include "core/file_stream.h"

#include "core/file.h"
#include "platform/disk.h"

#include <fcntl.h>
#include <limits>
#include <sys/stat.h>
#include <unistd.h>

namespace KCORE
{
namespace
{
int OpenDescriptor(const std::string& path, uint32_t flags)
{
    if (flags & OPEN_READ)
        return open(platform::FindFile(path).c_str(), (flags & OPEN_WRITE ? O_RDWR : O_RDONLY) | O_CLOEXEC);
    return open(platform::PathForNewFile(path).c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0666);
}
} // namespace

std::unique_ptr<FileStream> FileStream::Create(const std::string& path, uint32_t flags)
{
    FileDescriptor file(OpenDescriptor(path, flags));
    struct stat status = {};
    // Sizes and positions are int, so a file above 2147483647 bytes is refused. The descriptor
    // closes itself on this path.
    if (!file.IsOpen() || fstat(file.Get(), &status) != 0 || status.st_size > std::numeric_limits<int>::max())
        return nullptr;
    return std::unique_ptr<FileStream>(new FileStream(std::move(file), static_cast<int>(status.st_size)));
}

FileStream::FileStream(FileDescriptor file, int size) : file_(std::move(file))
{
    size_ = size;
}

size_t FileStream::ReadNext(std::byte* destination, size_t size, int position)
{
    CallIoWaitCallback();
    const ssize_t count = pread(file_.Get(), destination, size, position);
    // An error looks like the end of the file: both give 0.
    return count > 0 ? count : 0;
}

size_t FileStream::Write(const void* source, size_t size)
{
    const int start = Tell();
    size_t done = 0;
    // One call may write less than asked: if 60 of 100 bytes are written, the next call continues
    // at start + 60. After an error the result is smaller than size.
    while (done < size)
    {
        const ssize_t count =
            pwrite(file_.Get(), static_cast<const std::byte*>(source) + done, size - done, start + done);
        if (count <= 0)
            break;
        done += count;
    }
    ForgetBuffer(start + static_cast<int>(done));
    // Grows the size only if the write went past the old end.
    size_ = std::max(size_, Tell());
    return done;
}

int FileStream::Seek(int offset, int origin)
{
    if (origin < SEEK_RELATIVE || origin > SEEK_FROM_END)
        return origin - 2;
    MoveTo(SeekTarget(offset, origin));
    // An absolute seek returns 0 for success, the others the new position.
    return origin == SEEK_ABSOLUTE ? 0 : Tell();
}

void FileStream::Flush()
{
    fsync(file_.Get());
}

void FileStream::Fetch(void* destination, int offset, int size)
{
    // Both at zero ask for as many bytes as the file has, so the destination needs room for Size()
    // bytes.
    if (offset == 0 && size == 0)
        size = Size();
    else
        MoveTo(offset);
    Read(destination, size);
}
} // namespace KCORE
