#pragma once

#include "core/file.h"
#include "core/four_cc.h"

#include <cstdint>
#include <optional>
#include <string>

struct RiffChunk
{
    uint32_t id = 0; // for a list, its type
    bool isList = false;
    int64_t start = 0; // of the data, or of the first child
    int64_t size = 0;
    int64_t next = 0; // where the next child begins

    int64_t End() const { return start + size; }
};

// Walks the tree of a RIFF file. Packed files can only be read forward, so anything passed is out of reach
// until Rewind.
class RiffReader
{
public:
    // False if there is no such file, or it has another form.
    bool Open(const std::string& path, uint32_t form);
    void Rewind();
    int64_t FileSize() const { return file_.Size(); }

    RiffChunk root;
    // The next child, or the next with this name; empty at the end, or where the file is damaged.
    std::optional<RiffChunk> Next(RiffChunk& parent);
    std::optional<RiffChunk> Find(RiffChunk& parent, uint32_t id, bool isList);
    void Read(const RiffChunk& chunk, Bytes& data);
    // The first bytes of the chunk, padded with zeros.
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
