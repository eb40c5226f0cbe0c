#pragma once

#include "core/byte_reader.h"
#include "core/file.h"

#include <string>

// Reads one whole file after the other into the same memory while the game goes on. They must lie in the
// archive as they are: a compressed file comes as it is stored.
class FileFetch
{
public:
    explicit FileFetch(size_t longestFile) : buffer_(longestFile) {}

    // What was being read is forgotten. A missing file ends the program.
    void Start(const std::string& path);
    void Cancel() { file_.Close(); }
    bool IsReading() const { return file_.IsOpen(); }
    // True once, when the whole file has come; its bytes stay until the next one starts.
    bool Poll();
    ByteView Data() const { return ByteView(buffer_).first(size_); }

private:
    KCORE::File file_;
    Bytes buffer_;
    size_t size_ = 0;
};
