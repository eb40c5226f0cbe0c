#include "writers/ogg_writer.h"

#include "core/fatal_error.h"

#include <algorithm>
#include <vorbis/vorbisenc.h>

namespace
{
// A fixed serial number: the same sound must always give the same file.
constexpr int kStreamNumber = 1;
constexpr size_t kPiece = 1024;

class Encoder
{
public:
    Encoder(const Sound& sound, float quality) : sound_(sound)
    {
        vorbis_info_init(&info_);
        if (vorbis_encode_init_vbr(&info_, sound.channels, sound.rate, quality) != 0)
            FatalError("The Vorbis encoder refuses %d channels at %d Hz", sound.channels, sound.rate);
        vorbis_comment_init(&comment_);
        vorbis_analysis_init(&state_, &info_);
        vorbis_block_init(&state_, &block_);
        ogg_stream_init(&stream_, kStreamNumber);
    }

    ~Encoder()
    {
        ogg_stream_clear(&stream_);
        vorbis_block_clear(&block_);
        vorbis_dsp_clear(&state_);
        vorbis_comment_clear(&comment_);
        vorbis_info_clear(&info_);
    }

    Bytes Run()
    {
        WriteHeaders();
        for (size_t frame = 0; frame < sound_.Frames(); frame += kPiece)
            Encode(frame, std::min(kPiece, sound_.Frames() - frame));
        Encode(sound_.Frames(), 0); // no more frames: ends the stream
        return std::move(bytes_);
    }

private:
    void WriteHeaders()
    {
        ogg_packet headers[3];
        vorbis_analysis_headerout(&state_, &comment_, &headers[0], &headers[1], &headers[2]);
        for (ogg_packet& header : headers)
            ogg_stream_packetin(&stream_, &header);
        ogg_page page;
        while (ogg_stream_flush(&stream_, &page)) // audio must start on a new page
            Append(page);
    }

    void Encode(size_t start, size_t count)
    {
        float** planes = vorbis_analysis_buffer(&state_, static_cast<int>(kPiece));
        for (size_t i = 0; i < count; ++i)
            for (int c = 0; c < sound_.channels; ++c)
                planes[c][i] = sound_.samples[(start + i) * sound_.channels + c];
        vorbis_analysis_wrote(&state_, static_cast<int>(count));

        while (vorbis_analysis_blockout(&state_, &block_) == 1)
        {
            vorbis_analysis(&block_, nullptr);
            vorbis_bitrate_addblock(&block_);
            ogg_packet packet;
            while (vorbis_bitrate_flushpacket(&state_, &packet))
                ogg_stream_packetin(&stream_, &packet);
            ogg_page page;
            while (ogg_stream_pageout(&stream_, &page))
                Append(page);
        }
    }

    void Append(const ogg_page& page)
    {
        const auto* header = reinterpret_cast<const std::byte*>(page.header);
        const auto* body = reinterpret_cast<const std::byte*>(page.body);
        bytes_.insert(bytes_.end(), header, header + page.header_len);
        bytes_.insert(bytes_.end(), body, body + page.body_len);
    }

    const Sound& sound_;
    vorbis_info info_{};
    vorbis_comment comment_{};
    vorbis_dsp_state state_{};
    vorbis_block block_{};
    ogg_stream_state stream_{};
    Bytes bytes_;
};
} // namespace

Bytes WriteOgg(const Sound& sound, float quality)
{
    return Encoder(sound, quality).Run();
}
