#pragma once

#include "core/byte_reader.h"

#include <cstdint>
#include <memory>
#include <string>

namespace KCORE
{
enum OpenFlags : uint32_t
{
    OPEN_READ = 0x01,
    OPEN_WRITE = 0x02,
    OPEN_CUT_AT_END = 0x40, // a read past the end is cut there
    OPEN_DISK_ONLY = 0x80,  // never look in the archives: all that the program wrote itself
};

enum SeekOrigin
{
    SEEK_RELATIVE = 0,
    SEEK_ABSOLUTE = 1,
    SEEK_FROM_END = 2,
};

// What a file reads from: a file on disk or an entry of an archive.
class Stream
{
public:
    virtual ~Stream() = default;
    virtual size_t Read(void* buffer, size_t size) = 0;
    virtual size_t Write(const void* buffer, size_t size) = 0;
    virtual int Seek(int offset, int origin) = 0;
    virtual bool AtEnd() const = 0;
    virtual int Size() const = 0;
    virtual int Tell() const = 0;
    virtual void Flush() = 0;
    // Reads stored bytes in the background; offset and size 0 mean the whole file.
    virtual void Fetch(void* buffer, int offset, int size) = 0;
    virtual void CancelFetch() = 0;
    virtual bool IsFetchDone() = 0;
};

// A file from the mounted archives or from disk. A file that a loader opens
// exists, or the program has ended with its name. While an archive is mounted,
// reading a loose file needs OPEN_DISK_ONLY.
class File
{
public:
    File() = default;
    File(const std::string& path, uint32_t flags) { Open(path, flags); }
    ~File();
    File(File&&) noexcept;
    File& operator=(File&&) noexcept;

    void Open(const std::string& path, uint32_t flags);
    void Close();
    size_t Read(void* buffer, size_t size);
    size_t Write(const void* buffer, size_t size);
    int Seek(int offset, int origin = SEEK_ABSOLUTE);
    bool AtEnd() const;
    int Size() const;
    int Tell() const;
    Stream* GetStream() const { return stream_; }
    const std::string& Name() const { return name_; }

    static bool Exists(const std::string& path, uint32_t flags = 0);
    // The whole file, from the archives or (with OPEN_DISK_ONLY) from disk.
    static Bytes ReadAll(const std::string& path, uint32_t flags = 0);

    // Mounts one more archive; null unmounts all of them.
    __attribute__((visibility("default"))) static void UseKFS(const char* archivePath);
    static void Shutdown();

private:
    std::string name_;
    uint32_t flags_ = 0;
    Stream* stream_ = nullptr;
    std::unique_ptr<Stream> ownStream_; // empty when the archive manager owns the stream
};

// Called before every block that is read, so that a loading screen stays alive.
using IoWaitCallback = void (*)();
void SetIoWaitCallback(IoWaitCallback callback);
void CallIoWaitCallback();

// Writes the whole file or leaves the old one: a temporary file beside it, then a
// rename. Missing folders are made. False when anything failed.
[[nodiscard]] bool WriteWholeFile(const std::string& path, ByteView bytes);
} // namespace KCORE
