#include "frontend/riff_reader.h"

#include "core/fatal_error.h"

bool RiffReader::Open(const std::string& path, uint32_t form)
{
    if (!KCORE::File::Exists(path))
        return false;
    path_ = path;
    file_.Open(path, KCORE::OPEN_READ);

    uint32_t header[3] = {};
    file_.Read(header, sizeof header);
    const int64_t size = int64_t{header[1]} + 8;
    root = {.id = form, .isList = true, .start = 12, .size = size - 12, .next = 12};
    return header[0] == FourCc("RIFF") && header[2] == form && size <= FileSize();
}

void RiffReader::Rewind()
{
    file_.Open(path_, KCORE::OPEN_READ);
    root.next = root.start;
}

void RiffReader::SeekTo(int64_t offset)
{
    const int position = file_.Tell();
    if (offset < position)
        FatalError("Cannot seek back in RIFF file (trying to seek from %d to %d)!", position,
                   static_cast<int>(offset));
    if (offset > position)
        file_.Seek(static_cast<int>(offset));
}

std::optional<RiffChunk> RiffReader::Next(RiffChunk& parent)
{
    if (parent.next + 8 > parent.End())
        return std::nullopt;
    SeekTo(parent.next);
    uint32_t header[2] = {};
    file_.Read(header, sizeof header);
    RiffChunk chunk{.id = header[0], .start = parent.next + 8, .size = header[1]};
    parent.next = chunk.End() + chunk.End() % 2;
    if (chunk.End() > parent.End())
        return std::nullopt; // damaged, so the rest is unusable as well

    if (chunk.id == FourCc("LIST") && chunk.size >= 4)
    {
        file_.Read(&chunk.id, sizeof chunk.id);
        chunk.isList = true;
        chunk.start += 4;
        chunk.size -= 4;
    }
    chunk.next = chunk.start;
    return chunk;
}

std::optional<RiffChunk> RiffReader::Find(RiffChunk& parent, uint32_t id, bool isList)
{
    std::optional<RiffChunk> chunk = Next(parent);
    while (chunk && (chunk->id != id || chunk->isList != isList))
        chunk = Next(parent);
    return chunk;
}

void RiffReader::Read(const RiffChunk& chunk, Bytes& data)
{
    SeekTo(chunk.start);
    data.resize(chunk.size);
    if (!data.empty())
        data.resize(file_.Read(data.data(), data.size()));
}
