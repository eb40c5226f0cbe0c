#include "writers/vp31_encoder.h"

#include "core/fatal_error.h"

#include <algorithm>
#include <theora/theoraenc.h>
#include <vector>

namespace
{
struct Yuv
{
    float y = 0.0f, u = 0.0f, v = 0.0f;
};

// Studio range: black is 16, white is 235, and grey has 128 in both colour channels.
Yuv ToYuv(uint32_t argb)
{
    const float r = static_cast<float>(argb >> 16 & 0xff);
    const float g = static_cast<float>(argb >> 8 & 0xff);
    const float b = static_cast<float>(argb & 0xff);
    return {16.0f + 0.2568f * r + 0.5041f * g + 0.0979f * b, 128.0f - 0.1482f * r - 0.2910f * g + 0.4392f * b,
            128.0f + 0.4392f * r - 0.3678f * g - 0.0714f * b};
}

uint8_t ToByte(float value)
{
    return static_cast<uint8_t>(std::clamp(value + 0.5f, 0.0f, 255.0f));
}

// The encoder writes the successor's format in a compatible way: the same bits after a different header. The
// new header ends on a byte boundary, so the rest is shifted to start there.
Bytes ReplaceHead(std::span<const uint8_t> packet)
{
    const bool isInter = (packet[0] & 0x40) != 0;
    const uint8_t quality = packet[0] & 0x3f;
    const int headBits = isInter ? 9 : 12;
    Bytes frame;
    if (isInter)
        frame = {std::byte(0x80 | quality)};
    else
        frame = {std::byte(quality), std::byte{0}, std::byte{0x08}};
    for (size_t bit = headBits; bit < packet.size() * 8; bit += 8)
    {
        const size_t byte = bit / 8;
        const int pair = packet[byte] << 8 | (byte + 1 < packet.size() ? packet[byte + 1] : 0);
        frame.push_back(std::byte(pair << bit % 8 >> 8 & 0xff));
    }
    return frame;
}
} // namespace

struct Vp31Encoder::State
{
    ~State() { th_encode_free(encoder); }

    th_enc_ctx* encoder = nullptr;
    int width = 0;
    int height = 0;
    std::vector<uint8_t> planes[3];
};

Vp31Encoder::Vp31Encoder(int width, int height, int framesPerSecond, int quality)
    : state_(std::make_unique<State>())
{
    th_info info;
    th_info_init(&info);
    info.frame_width = info.pic_width = width;
    info.frame_height = info.pic_height = height;
    info.fps_numerator = framesPerSecond;
    info.fps_denominator = 1;
    info.pixel_fmt = TH_PF_420;
    info.quality = quality;
    state_->encoder = th_encode_alloc(&info);
    th_info_clear(&info);
    if (!state_->encoder || width % 16 != 0 || height % 16 != 0)
        FatalError("A film cannot have frames of %d x %d", width, height);

    int compatible = 1;
    th_encode_ctl(state_->encoder, TH_ENCCTL_SET_VP3_COMPATIBLE, &compatible, sizeof compatible);
    // The format has no place for the three header packets, as decoders know what they would say.
    th_comment comment;
    th_comment_init(&comment);
    ogg_packet header;
    while (th_encode_flushheader(state_->encoder, &comment, &header) > 0)
    {
    }
    th_comment_clear(&comment);

    state_->width = width;
    state_->height = height;
    state_->planes[0].resize(static_cast<size_t>(width) * height);
    state_->planes[1].resize(static_cast<size_t>(width) * height / 4);
    state_->planes[2].resize(static_cast<size_t>(width) * height / 4);
}

Vp31Encoder::~Vp31Encoder() = default;

Bytes Vp31Encoder::Encode(std::span<const uint32_t> argb)
{
    auto& [luma, blue, red] = state_->planes;
    const int width = state_->width, height = state_->height;
    for (int y = 0; y < height; y += 2)
        for (int x = 0; x < width; x += 2)
        {
            Yuv sum;
            for (const int pixel :
                 {y * width + x, y * width + x + 1, (y + 1) * width + x, (y + 1) * width + x + 1})
            {
                const Yuv yuv = ToYuv(argb[pixel]);
                luma[pixel] = ToByte(yuv.y);
                sum.u += yuv.u;
                sum.v += yuv.v;
            }
            blue[y / 2 * (width / 2) + x / 2] = ToByte(sum.u / 4.0f);
            red[y / 2 * (width / 2) + x / 2] = ToByte(sum.v / 4.0f);
        }

    th_ycbcr_buffer buffer = {{width, height, width, luma.data()},
                              {width / 2, height / 2, width / 2, blue.data()},
                              {width / 2, height / 2, width / 2, red.data()}};
    ogg_packet packet{};
    if (th_encode_ycbcr_in(state_->encoder, buffer) != 0 ||
        th_encode_packetout(state_->encoder, 0, &packet) <= 0)
        FatalError("The film's encoder refuses a frame");
    if (packet.bytes == 0)
        return {};
    return ReplaceHead({packet.packet, static_cast<size_t>(packet.bytes)});
}
