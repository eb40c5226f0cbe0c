#pragma once

#include "core/byte_reader.h"
#include "core/exported.h"
#include "core/stream.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace KCORE
{
enum OpenFlags : uint32_t
{
    OPEN_READ = 0x01,
    OPEN_WRITE = 0x02,      // without OPEN_READ: a new, empty file
    OPEN_CUT_AT_END = 0x40, // says that a read may ask for more than there is; all reads end there
    OPEN_DISK_ONLY = 0x80,  // never look in the archives: for all that the program wrote itself
};

// A file from the mounted archives or from disk. A file that a loader opens
// exists, or the program has ended with its name. While an archive is mounted,
// reading a loose file needs OPEN_DISK_ONLY.
//
// Names are relative to the working folder; case and the kind of slash don't matter.
class File
{
public:
    File() = default;
    File(const std::string& path, uint32_t flags) { Open(path, flags); }

    void Open(const std::string& path, uint32_t flags);
    void Close();
    bool IsOpen() const { return stream_ != nullptr; }

    // All of these need an open file.
    size_t Read(void* buffer, size_t size) { return stream_->Read(buffer, size); }
    size_t Write(const void* buffer, size_t size) { return stream_->Write(buffer, size); }
    int Seek(int offset, int origin = SEEK_ABSOLUTE) { return stream_->Seek(offset, origin); }
    bool AtEnd() const { return stream_->AtEnd(); } // false for an empty file
    int Size() const { return stream_->Size(); }
    int Tell() const { return stream_->Tell(); }
    Stream* GetStream() const { return stream_.get(); }

    const std::string& Name() const { return name_; }

    static bool Exists(const std::string& path, uint32_t flags = 0);
    // Where a loose file lies, in its own spelling; "" when there is none.
    static std::string FindOnDisk(const std::string& path);
    // The whole file, from the archives or (with OPEN_DISK_ONLY) from disk.
    static Bytes ReadAll(const std::string& path, uint32_t flags = 0);

    // Says which archived file will be opened soon, so that the system reads ahead.
    static void HintNextFile(const std::string& path);

    // Mounts one more archive; null unmounts all of them.
    EXPORTED static void UseKFS(const char* archivePath);
    static void Shutdown();

private:
    std::string name_;
    std::unique_ptr<Stream> stream_;
};

// Called before every block that is read, so that a loading screen stays alive.
using IoWaitCallback = void (*)();
void SetIoWaitCallback(IoWaitCallback callback);
void CallIoWaitCallback();

// Hears the name of each archived file that is opened: all that something loads.
using OpenCallback = void (*)(const std::string& path);
void SetOpenCallback(OpenCallback callback);

// Writes the whole file or leaves the old one: a temporary file beside it, then a
// rename. Missing folders are made. False when anything failed.
[[nodiscard]] bool WriteWholeFile(const std::string& path, ByteView bytes);
} // namespace KCORE

enum class PathForm
{
    Archive, // lower case, '/'
    Disk,    // lower case, '\'
};
std::string NormalizePath(std::string_view path, PathForm form);
