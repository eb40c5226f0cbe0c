#include "core/file.h"
#include "core/timer.h"
#include "frontend/avi_player.h"
#include "render/kdx9_device.h"
#include "support/row.h"
#include "support/work_folder.h"
#include "writers/avi_writer.h"
#include "writers/vp31_encoder.h"

#include <epoxy/gl.h>
extern "C"
{
#include <libavcodec/avcodec.h>
#include <libswscale/swscale.h>
}

#include <cmath>
#include <cstdlib>
#include <memory>

// One frame of a film, from its file to the graphics card.

namespace
{
constexpr int kWidth = 640, kHeight = 480, kFrames = 50;

Film MovingPicture()
{
    Film film{kWidth, kHeight, 25, {}, {}};
    Vp31Encoder encoder(kWidth, kHeight, 25, 40);
    std::vector<uint32_t> picture(kWidth * kHeight);
    for (int frame = 0; frame < kFrames; ++frame)
    {
        for (int y = 0; y < kHeight; ++y)
            for (int x = 0; x < kWidth; ++x)
            {
                const float wave = std::sin(0.03f * static_cast<float>(x + 3 * frame)) *
                                   std::cos(0.05f * static_cast<float>(y));
                picture[y * kWidth + x] =
                    0xFF000000 | static_cast<uint32_t>(128 + 100 * wave) * 0x010001 | (x ^ y) << 8;
            }
        film.frames.push_back(encoder.Encode(picture));
    }
    return film;
}

class OurPlayer
{
public:
    explicit OurPlayer(const Film& film)
    {
        DisplayMode mode;
        mode.width = mode.height = 64;
        if (!device_.Open("bench", mode, 0, 0, DEVICE_OFF_SCREEN | DEVICE_WINDOWED))
            std::abort();
        if (!KCORE::WriteWholeFile("film.avi", WriteAvi(film)))
            std::abort();
        Timer::SetClock([] { return now; });
        AviPlayer::SetReady(true);
        player_.Open("film.avi", AviPlayer::LOOP);
        player_.Start();
    }
    ~OurPlayer()
    {
        player_.Close();
        Timer::SetClock(nullptr);
    }

    void ShowNext()
    {
        now += 40'000'000;
        player_.Poll();
    }

private:
    inline static uint64_t now = 0;
    const WorkFolder folder_;
    KDX9Device device_;
    AviPlayer player_;
};

// Only the libraries, with the frames in memory.
class BareDecoder
{
public:
    explicit BareDecoder(const Film& film) : frames_(film.frames), pixels_(kWidth * kHeight)
    {
        for (Bytes& frame : frames_)
            frame.resize(frame.size() + AV_INPUT_BUFFER_PADDING_SIZE);
        const AVCodec* vp3 = avcodec_find_decoder(AV_CODEC_ID_VP3);
        codec_ = avcodec_alloc_context3(vp3);
        codec_->codec_tag = MKTAG('V', 'P', '3', '1');
        codec_->width = kWidth;
        codec_->height = kHeight;
        avcodec_open2(codec_, vp3, nullptr);
        scaler_ = sws_getContext(kWidth, kHeight, AV_PIX_FMT_YUV420P, kWidth, kHeight, AV_PIX_FMT_BGRA,
                                 SWS_BILINEAR, nullptr, nullptr, nullptr);
        glCreateTextures(GL_TEXTURE_2D, 1, &texture_);
        glTextureStorage2D(texture_, 1, GL_RGBA8, kWidth, kHeight);
    }
    ~BareDecoder()
    {
        avcodec_free_context(&codec_);
        av_packet_free(&packet_);
        av_frame_free(&picture_);
        sws_freeContext(scaler_);
    }

    void ShowNext()
    {
        Bytes& frame = frames_[next_++ % frames_.size()];
        packet_->data = reinterpret_cast<uint8_t*>(frame.data());
        packet_->size = static_cast<int>(frame.size()) - AV_INPUT_BUFFER_PADDING_SIZE;
        avcodec_send_packet(codec_, packet_);
        avcodec_receive_frame(codec_, picture_);
        uint8_t* const target[] = {reinterpret_cast<uint8_t*>(pixels_.data())};
        const int pitch[] = {kWidth * 4};
        sws_scale(scaler_, picture_->data, picture_->linesize, 0, kHeight, target, pitch);
        glTextureSubImage2D(texture_, 0, 0, 0, kWidth, kHeight, GL_BGRA, GL_UNSIGNED_INT_8_8_8_8_REV,
                            pixels_.data());
    }

private:
    std::vector<Bytes> frames_;
    size_t next_ = 0;
    std::vector<uint32_t> pixels_;
    AVCodecContext* codec_;
    AVPacket* packet_ = av_packet_alloc();
    AVFrame* picture_ = av_frame_alloc();
    SwsContext* scaler_;
    GLuint texture_ = 0;
};

BenchRow::Sides ShowFrames()
{
    const Film film = MovingPicture();
    auto ours = std::make_shared<OurPlayer>(film);
    auto theirs = std::make_shared<BareDecoder>(film);
    return {[ours] { ours->ShowNext(); }, [theirs] { theirs->ShowNext(); }};
}

const BenchRegistration frame({"video-frame", ShowFrames});
} // namespace
