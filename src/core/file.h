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
    OPEN_WRITE = 0x02, // creates or empties the file, unless combined with OPEN_READ
    // Marks reads that may ask for more than there is. All reads stop at the end anyway.
    OPEN_CUT_AT_END = 0x40,
    OPEN_DISK_ONLY = 0x80, // ignore the archives: for files the program wrote itself
};

// A file from a mounted archive or from disk. Opening a missing file for reading ends the program with its
// name. While an archive is mounted, reading a loose file needs OPEN_DISK_ONLY.
//
// Names are relative to the working folder; case and the kind of slash do not matter.
class File
{
public:
    File() = default;
    File(const std::string& path, uint32_t flags) { Open(path, flags); }

    void Open(const std::string& path, uint32_t flags);
    void Close();
    bool IsOpen() const { return stream_ != nullptr; }

    // The file must be open for all of these.
    size_t Read(void* buffer, size_t size) { return stream_->Read(buffer, size); }
    size_t Write(const void* buffer, size_t size) { return stream_->Write(buffer, size); }
    int Seek(int offset, int origin = SEEK_ABSOLUTE) { return stream_->Seek(offset, origin); }
    bool AtEnd() const { return stream_->AtEnd(); } // false for an empty file
    int Size() const { return stream_->Size(); }
    int Tell() const { return stream_->Tell(); }
    Stream* GetStream() const { return stream_.get(); }

    const std::string& Name() const { return name_; }

    static bool Exists(const std::string& path, uint32_t flags = 0);
    // The path of a loose file with the correct case, or "" if there is none.
    static std::string FindOnDisk(const std::string& path);
    // The whole file, from the archives or (with OPEN_DISK_ONLY) from disk.
    static Bytes ReadAll(const std::string& path, uint32_t flags = 0);

    // Announces an archived file that will be opened soon, so that the system reads ahead.
    static void HintNextFile(const std::string& path);

    // Mounts another archive; null unmounts all.
    EXPORTED static void UseKFS(const char* archivePath);
    static void Shutdown();

private:
    std::string name_;
    std::unique_ptr<Stream> stream_;
};

// Called before every block that is read, to keep a loading screen alive.
using IoWaitCallback = void (*)();
void SetIoWaitCallback(IoWaitCallback callback);
void CallIoWaitCallback();

// Called with the name of each archived file that is opened.
using OpenCallback = void (*)(const std::string& path);
void SetOpenCallback(OpenCallback callback);

// Writes the whole file or keeps the old one: writes a temporary file next to it, and renames that. Creates
// missing folders. Returns false if anything failed.
[[nodiscard]] bool WriteWholeFile(const std::string& path, ByteView bytes);
} // namespace KCORE

enum class PathForm
{
    Archive, // lower case, '/'
    Disk,    // lower case, '\'
};
std::string NormalizePath(std::string_view path, PathForm form);
