#pragma once

#include "core/byte_reader.h"
#include "core/file.h"

#include <string>

// Reads whole files, one after another, into the same buffer. Large files are stored uncompressed in the
// archive, and are read in the background; a compressed one is read at once.
//
// The archive can only have a few files open, so all instances take turns.
class FileFetch
{
public:
    explicit FileFetch(size_t longestFile) : buffer_(longestFile) {}
    ~FileFetch() { Cancel(); }

    // Cancels the current read.
    void Start(const std::string& path);
    void Cancel();
    bool IsReading() const { return !next_.empty() || file_.IsOpen(); }
    // True once, when the whole file has been read; its bytes stay until the next Start. A missing file ends
    // the program.
    bool Poll();
    ByteView Data() const { return ByteView(buffer_).first(size_); }

private:
    void Open(const std::string& path);

    static inline bool isBusy = false; // one instance is reading
    std::string next_;                 // waiting for its turn
    KCORE::File file_;
    Bytes buffer_;
    size_t size_ = 0;
};
