/*
 * Opens files from mounted archives or from disk behind one interface, and replaces whole files on
 * disk. File::Open chooses the source: once an archive is mounted, reading goes there without
 * falling back to the disk, unless OPEN_DISK_ONLY is set. The archives and both callbacks are
 * shared by the whole program, and no lock guards them here.
 */
#include "core/file.h"

#include "core/fatal_error.h"
#include "core/file_stream.h"
#include "core/kfs_manager.h"
#include "core/path_name.h"
#include "platform/disk.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <unistd.h>

namespace KCORE
{
namespace
{
IoWaitCallback ioWaitCallback = nullptr;
OpenCallback openCallback = nullptr;
std::unique_ptr<KfsManager> archives; // null until the first archive is mounted
} // namespace

void SetIoWaitCallback(IoWaitCallback callback)
{
    ioWaitCallback = callback;
}

void CallIoWaitCallback()
{
    if (ioWaitCallback)
        ioWaitCallback();
}

void SetOpenCallback(OpenCallback callback)
{
    openCallback = callback;
}

// FatalError does not return, so stream_ is set whenever this returns; Read, Seek and the others
// use it unchecked.
void File::Open(const std::string& path, uint32_t flags)
{
    Close();
    if (archives && (flags & OPEN_READ) && !(flags & OPEN_DISK_ONLY))
    {
        name_ = path;
        stream_ = archives->Open(path);
        if (!stream_)
            FatalError("File '%s' not found from the file system!", path.c_str());
        if (openCallback)
            openCallback(path);
        return;
    }
    // This form is for Name and the message; the stream gets the path as it was passed in.
    name_ = NormalizePath(path, PathForm::Disk);
    stream_ = FileStream::Create(path, flags);
    if (!stream_)
        FatalError("Cannot open file: %s", name_.c_str());
}

void File::Close()
{
    stream_.reset();
    name_.clear();
}

bool File::Exists(const std::string& path, uint32_t flags)
{
    return archives && !(flags & OPEN_DISK_ONLY) ? archives->HasFile(path) : !FindOnDisk(path).empty();
}

std::string File::FindOnDisk(const std::string& path)
{
    return platform::FindFile(path);
}

Bytes File::ReadAll(const std::string& path, uint32_t flags)
{
    File file(path, OPEN_READ | flags);
    Bytes bytes(file.Size());
    // Cuts the buffer to what was really read: if Size says 100 and Read delivers 60, the result
    // has 60 bytes.
    bytes.resize(file.Read(bytes.data(), bytes.size()));
    return bytes;
}

void File::HintNextFile(const std::string& path)
{
    if (archives)
        archives->HintNextFile(path);
}

void File::UseKFS(const char* archivePath)
{
    if (!archivePath)
        return Shutdown();
    // From the first archive on, Open and Exists look there by default.
    if (!archives)
        archives = std::make_unique<KfsManager>();
    archives->AddArchive(archivePath);
}

void File::Shutdown()
{
    archives.reset();
}

bool WriteWholeFile(const std::string& path, ByteView bytes)
{
    // Held until the function returns, so it covers both the temporary file and the rename.
    const platform::FolderLock lock;
    const std::string target = platform::PathForNewFile(path);
    const std::string folder = std::filesystem::path(target).parent_path();
    if (!folder.empty() && !platform::MakeFolder(folder))
        return false;

    const std::string temporary = target + ".new";
    std::FILE* file = std::fopen(temporary.c_str(), "wb");
    if (!file)
        return false;
    bool good = bytes.empty() || std::fwrite(bytes.data(), 1, bytes.size(), file) == bytes.size();
    // The data must be on disk before the rename, or a power cut could leave an empty file.
    good = std::fflush(file) == 0 && fsync(fileno(file)) == 0 && good;
    // The call stands before "&& good" so that the file is closed even after a failed write. A
    // failure at closing also keeps the old file.
    good = std::fclose(file) == 0 && good;
    good = good && std::rename(temporary.c_str(), target.c_str()) == 0;
    if (!good)
        std::remove(temporary.c_str());
    return good;
}
} // namespace KCORE

std::string NormalizePath(std::string_view path, PathForm form)
{
    std::string normal = ToLower(path);
    if (form == PathForm::Archive)
        std::ranges::replace(normal, '\\', '/');
    else
        std::ranges::replace(normal, '/', '\\');
    return normal;
}
