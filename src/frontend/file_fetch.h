#pragma once

#include "core/byte_reader.h"
#include "core/file.h"

#include <string>

// Reads one whole file after the other into the same memory. Large ones lie in the archive as they are, and
// come while the game goes on; a compressed one is read at once.
//
// The archive has few files open at a time, so all of these take turns.
class FileFetch
{
public:
    explicit FileFetch(size_t longestFile) : buffer_(longestFile) {}
    ~FileFetch() { Cancel(); }

    // What was being read is forgotten.
    void Start(const std::string& path);
    void Cancel();
    bool IsReading() const { return !next_.empty() || file_.IsOpen(); }
    // True once, when the whole file has come; its bytes stay until the next one begins. A missing file ends
    // the program.
    bool Poll();
    ByteView Data() const { return ByteView(buffer_).first(size_); }

private:
    void Open(const std::string& path);

    static inline bool isBusy = false; // one of them reads
    std::string next_;                 // waits for its turn
    KCORE::File file_;
    Bytes buffer_;
    size_t size_ = 0;
};
