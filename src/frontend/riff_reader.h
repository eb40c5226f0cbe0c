#pragma once

#include "core/file.h"

#include <cstdint>
#include <optional>
#include <string>

// The four letters that name a chunk.
constexpr uint32_t FourCc(const char (&text)[5])
{
    return static_cast<uint32_t>(text[0]) | static_cast<uint32_t>(text[1]) << 8 |
           static_cast<uint32_t>(text[2]) << 16 | static_cast<uint32_t>(text[3]) << 24;
}

struct RiffChunk
{
    uint32_t id = 0; // for a list its type
    bool isList = false;
    int64_t start = 0; // of the data, or of the first child
    int64_t size = 0;
    int64_t next = 0; // where the next child begins

    int64_t End() const { return start + size; }
};

// Walks the tree of a RIFF file. It only ever reads forward, as packed files need it:
// what was passed is gone until Rewind.
class RiffReader
{
public:
    // False when there is no such file, or none of this form.
    bool Open(const std::string& path, uint32_t form);
    void Rewind();
    int64_t FileSize() const { return file_.Size(); }

    RiffChunk root;
    // The next child, or the next with this name; nothing at the end or where the file is damaged.
    std::optional<RiffChunk> Next(RiffChunk& parent);
    std::optional<RiffChunk> Find(RiffChunk& parent, uint32_t id, bool isList);
    void Read(const RiffChunk& chunk, Bytes& data);
    // The chunk's first bytes; zeros for what it lacks.
    template <typename T> T ReadHeader(const RiffChunk& chunk)
    {
        Bytes data;
        Read(chunk, data);
        data.resize(sizeof(T));
        T header;
        std::memcpy(&header, data.data(), sizeof(T));
        return header;
    }

private:
    void SeekTo(int64_t offset);

    KCORE::File file_;
    std::string path_;
};
