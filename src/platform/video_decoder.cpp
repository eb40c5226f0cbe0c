#include "platform/video_decoder.h"

#include <cstring>
#include <vector>

extern "C"
{
#include <libavcodec/avcodec.h>
#include <libswscale/swscale.h>
}

namespace platform
{
namespace
{
struct Deleter
{
    void operator()(AVCodecContext* context) const { avcodec_free_context(&context); }
    void operator()(AVFrame* frame) const { av_frame_free(&frame); }
    void operator()(AVPacket* packet) const { av_packet_free(&packet); }
    void operator()(SwsContext* scaler) const { sws_freeContext(scaler); }
};

AVPixelFormat FormatOf(PixelLayout layout)
{
    switch (layout)
    {
    case PixelLayout::Rgb565:
        return AV_PIX_FMT_RGB565LE;
    case PixelLayout::Rgb555:
        return AV_PIX_FMT_RGB555LE;
    default:
        return AV_PIX_FMT_BGRA;
    }
}
} // namespace

struct VideoDecoder::Codec
{
    std::unique_ptr<AVCodecContext, Deleter> context;
    std::unique_ptr<AVFrame, Deleter> picture{av_frame_alloc()};
    std::unique_ptr<AVPacket, Deleter> packet{av_packet_alloc()};
    std::unique_ptr<SwsContext, Deleter> scaler;
    std::vector<std::byte> bytes; // the frame, followed by the zero padding that the decoder may read
    std::vector<uint8_t> rows;    // the scaler writes whole groups of pixels, past the end of a row
};

VideoDecoder::VideoDecoder(int width, int height) : codec_(std::make_unique<Codec>())
{
    av_log_set_level(AV_LOG_QUIET); // damaged frames are not worth a message
    const AVCodec* vp3 = avcodec_find_decoder(AV_CODEC_ID_VP3);
    codec_->context.reset(avcodec_alloc_context3(vp3));
    codec_->context->codec_tag = MKTAG('V', 'P', '3', '1');
    codec_->context->width = width;
    codec_->context->height = height;
    if (avcodec_open2(codec_->context.get(), vp3, nullptr) < 0)
        codec_->context = nullptr;
}

VideoDecoder::~VideoDecoder() = default;

bool VideoDecoder::Decode(std::span<const std::byte> frame)
{
    // The decoder takes an empty frame for the end of the film and accepts no others after it.
    if (!codec_->context || frame.empty())
        return false;
    codec_->bytes.assign(frame.begin(), frame.end());
    codec_->bytes.resize(frame.size() + AV_INPUT_BUFFER_PADDING_SIZE);
    codec_->packet->data = reinterpret_cast<uint8_t*>(codec_->bytes.data());
    codec_->packet->size = static_cast<int>(frame.size());
    if (avcodec_send_packet(codec_->context.get(), codec_->packet.get()) < 0)
        return false;
    std::unique_ptr<AVFrame, Deleter> picture(av_frame_alloc());
    if (avcodec_receive_frame(codec_->context.get(), picture.get()) < 0)
        return false;
    codec_->picture = std::move(picture);
    return true;
}

void VideoDecoder::CopyTo(const PictureTarget& target)
{
    const AVFrame& picture = *codec_->picture;
    if (!picture.data[0])
        return;
    // Returns the old one if nothing has changed.
    codec_->scaler.reset(sws_getCachedContext(
        codec_->scaler.release(), picture.width, picture.height, static_cast<AVPixelFormat>(picture.format),
        target.width, target.height, FormatOf(target.layout), SWS_BILINEAR, nullptr, nullptr, nullptr));
    if (!codec_->scaler)
        return;
    constexpr int kGroup = 64; // bytes
    const int rowBytes = target.width * (target.layout == PixelLayout::Bgra8888 ? 4 : 2);
    const int pitch = (rowBytes + kGroup - 1) / kGroup * kGroup + kGroup;
    codec_->rows.resize(static_cast<size_t>(pitch) * target.height);
    uint8_t* const pixels[] = {codec_->rows.data()};
    sws_scale(codec_->scaler.get(), picture.data, picture.linesize, 0, picture.height, pixels, &pitch);
    for (int y = 0; y < target.height; ++y)
        std::memcpy(target.pixels + static_cast<ptrdiff_t>(y) * target.pitch,
                    codec_->rows.data() + static_cast<size_t>(y) * pitch, rowBytes);
}
} // namespace platform
