#include "writers/avi_writer.h"

#include "writers/byte_writer.h"
#include "writers/wav_writer.h"

#include <algorithm>

namespace
{
// A chunk that ends where this object's scope does.
class OpenChunk
{
public:
    OpenChunk(ByteWriter& out, std::string_view id) : out_(out)
    {
        out.WriteText(id);
        out.Write<uint32_t>(0); // placeholder for the size
        start_ = out.Size();
    }
    OpenChunk(ByteWriter& out, std::string_view id, std::string_view listType) : OpenChunk(out, id)
    {
        out.WriteText(listType);
    }
    ~OpenChunk()
    {
        out_.Patch(start_ - 4, static_cast<uint32_t>(out_.Size() - start_));
        out_.PadTo(2);
    }
    OpenChunk(const OpenChunk&) = delete;
    OpenChunk& operator=(const OpenChunk&) = delete;

private:
    ByteWriter& out_;
    size_t start_;
};

void WriteWords(ByteWriter& out, std::initializer_list<uint32_t> words)
{
    for (const uint32_t word : words)
        out.Write(word);
}

struct StreamHeader
{
    std::string_view type, handler;
    uint32_t scale, rate, length, largestChunk, blockBytes;
};

void WriteStreamHeader(ByteWriter& out, const StreamHeader& header)
{
    const OpenChunk chunk(out, "strh");
    out.WriteText(header.type);
    out.WriteText(header.handler);
    WriteWords(out, {0, 0, 0, header.scale, header.rate, 0, header.length, header.largestChunk, ~0u,
                     header.blockBytes, 0, 0});
}

void WriteVideoStream(ByteWriter& out, const Film& film)
{
    const auto bySize = [](const Bytes& a, const Bytes& b) { return a.size() < b.size(); };
    const auto largest = std::ranges::max_element(film.frames, bySize);
    const uint32_t width = film.width, height = film.height, count = film.frames.size();
    const OpenChunk list(out, "LIST", "strl");
    WriteStreamHeader(out, {"vids", "VP31", 1, static_cast<uint32_t>(film.framesPerSecond), count,
                            count ? static_cast<uint32_t>(largest->size()) : 0, 0});
    const OpenChunk format(out, "strf");
    WriteWords(out, {40, width, height, 24u << 16 | 1});
    out.WriteText("VP31");
    WriteWords(out, {width * height * 3, 0, 0, 0, 0});
}

void WriteSoundStream(ByteWriter& out, const Film& film)
{
    const uint32_t rate = film.sound.rate, channels = film.sound.channels, blockBytes = 2 * channels;
    const OpenChunk list(out, "LIST", "strl");
    // Without a handler, players take it for uncompressed sound.
    WriteStreamHeader(out, {"auds", std::string_view("\0\0\0\0", 4), blockBytes, rate * blockBytes,
                            static_cast<uint32_t>(film.sound.Frames()),
                            rate / film.framesPerSecond * blockBytes, blockBytes});
    const OpenChunk format(out, "strf");
    WriteWords(out, {channels << 16 | 1, rate, rate * blockBytes, 16u << 16 | blockBytes});
}

void WriteHeaders(ByteWriter& out, const Film& film)
{
    const OpenChunk list(out, "LIST", "hdrl");
    {
        const OpenChunk main(out, "avih");
        const uint32_t count = film.frames.size(), streams = film.sound.samples.empty() ? 1 : 2;
        WriteWords(out, {1000000u / film.framesPerSecond, 0, 0, 0, count, 0, streams, 0,
                         static_cast<uint32_t>(film.width), static_cast<uint32_t>(film.height), 0, 0, 0, 0});
    }
    WriteVideoStream(out, film);
    if (!film.sound.samples.empty())
        WriteSoundStream(out, film);
}

void WriteFrames(ByteWriter& out, const Film& film)
{
    const Bytes pcm = ToPcm16(film.sound);
    const size_t blockBytes = 2 * film.sound.channels;
    const OpenChunk list(out, "LIST", "movi");
    size_t written = 0;
    for (size_t i = 0; i < film.frames.size(); ++i)
    {
        const bool isLast = i + 1 == film.frames.size();
        const size_t due = (i + 1) * film.sound.rate / film.framesPerSecond * blockBytes;
        const size_t end = isLast ? pcm.size() : std::min(due, pcm.size());
        if (written < end)
        {
            const OpenChunk sound(out, "01wb");
            out.WriteBytes(ByteView(pcm).subspan(written, end - written));
        }
        written = end;
        const OpenChunk frame(out, "00dc");
        out.WriteBytes(film.frames[i]);
    }
}
} // namespace

Bytes WriteAvi(const Film& film)
{
    ByteWriter out;
    {
        const OpenChunk file(out, "RIFF", "AVI ");
        WriteHeaders(out, film);
        WriteFrames(out, film);
    }
    return out.Take();
}
