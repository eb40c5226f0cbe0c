#pragma once

#include "core/file_descriptor.h"
#include "core/stream.h"

#include <cstdint>
#include <memory>
#include <string>

namespace KCORE
{
// A file on disk.
class FileStream final : public Stream
{
public:
    // Null if the file cannot be opened.
    static std::unique_ptr<FileStream> Create(const std::string& path, uint32_t flags);

    size_t Write(const void* source, size_t size) override;
    int Seek(int offset, int origin) override;
    void Flush() override;
    void Fetch(void* destination, int offset, int size) override;

private:
    FileStream(FileDescriptor file, int size);
    size_t ReadNext(std::byte* destination, size_t size, int position) override;

    FileDescriptor file_;
};
} // namespace KCORE
