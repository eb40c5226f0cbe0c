#include "platform/sound_stream.h"

#include <algorithm>
#include <chrono>

extern "C"
{
#include <libswresample/swresample.h>
}

namespace platform
{
namespace
{
constexpr float kFullScale = 32767.0f;

AVSampleFormat SampleFormat(int bits)
{
    return bits == 8 ? AV_SAMPLE_FMT_U8 : bits == 16 ? AV_SAMPLE_FMT_S16 : AV_SAMPLE_FMT_FLT;
}

// Not one of SDL's: version 3 ends them whenever SoundDevice restarts its audio.
SwrContext* CreateConverter(const PcmFormat& format, int mixRate)
{
    AVChannelLayout channels, stereo;
    av_channel_layout_default(&channels, format.channels);
    av_channel_layout_default(&stereo, 2);
    SwrContext* converter = nullptr;
    swr_alloc_set_opts2(&converter, &stereo, AV_SAMPLE_FMT_FLT, mixRate, &channels, SampleFormat(format.bits),
                        format.rate, 0, nullptr);
    constexpr double kFromMono[] = {1.0, 1.0};
    if (format.channels == 1)
        swr_set_matrix(converter, kFromMono, 1);
    if (swr_init(converter) < 0)
        swr_free(&converter);
    return converter;
}

size_t FrameBytes(const PcmFormat& format)
{
    return format.channels * format.bits / 8;
}
} // namespace

SoundStream::SoundStream(const PcmFormat& format, int mixRate, PcmSource source)
    : format_(format), source_(std::move(source)), converter_(CreateConverter(format, mixRate)),
      piece_(format.pieceBytes), aheadFrames_(static_cast<size_t>(mixRate) * format.aheadMs / 1000)
{
    ringFrames_ = aheadFrames_ + format.pieceBytes / FrameBytes(format) * mixRate / format.rate + 1;
    ring_.resize(ringFrames_ * 2);
}

SoundStream::~SoundStream()
{
    swr_free(&converter_);
}

bool SoundStream::Fill()
{
    FillRing(0);
    if (Ready() >= aheadFrames_ || complete_)
        return false;
    if (sourceEnded_ || !converter_)
    {
        complete_.store(true, std::memory_order_release);
        return false;
    }
    const size_t got = source_(piece_);
    sourceEnded_ = got < piece_.size();
    FillRing(static_cast<int>(got / FrameBytes(format_)));
    return true;
}

// Converts the piece's first frames into the ring as far as there is room. The converter keeps the rest.
void SoundStream::FillRing(int frames)
{
    while (converter_)
    {
        const size_t place = written_ % ringFrames_;
        const size_t room = std::min(ringFrames_ - Ready(), ringFrames_ - place);
        auto* out = reinterpret_cast<uint8_t*>(&ring_[place * 2]);
        const auto* in = reinterpret_cast<const uint8_t*>(piece_.data());
        const bool isLast = sourceEnded_ && frames == 0;
        const int got = swr_convert(converter_, &out, static_cast<int>(room), isLast ? nullptr : &in, frames);
        if (got <= 0)
            return;
        written_.fetch_add(got, std::memory_order_release);
        frames = 0;
    }
}

size_t SoundStream::Read(std::span<float> left, std::span<float> right)
{
    // Read first: if the stream is complete by now, nothing follows the frames that are ready.
    const bool complete = complete_.load(std::memory_order_acquire);
    const size_t start = read_;
    const size_t count = std::min(left.size(), Ready());
    for (size_t i = 0; i < count; ++i)
    {
        const float* frame = &ring_[(start + i) % ringFrames_ * 2];
        left[i] = frame[0] * kFullScale;
        right[i] = frame[1] * kFullScale;
    }
    read_.store(start + count, std::memory_order_release);
    if (complete && count < left.size())
        ended_.store(true, std::memory_order_release);
    return count;
}

void StreamFiller::StartThread()
{
    stop_ = false;
    thread_ = std::thread([this] { Run(); });
}

void StreamFiller::StopThread()
{
    if (!HasThread())
        return;
    {
        const std::lock_guard lock(mutex_);
        stop_ = true;
    }
    wake_.notify_one();
    thread_.join();
}

void StreamFiller::Run()
{
    using namespace std::chrono_literals;
    std::unique_lock lock(mutex_);
    while (!stop_)
    {
        if (!FillOnce())
        {
            wake_.wait_for(lock, 20ms);
            continue;
        }
        // Gives a thread that wants to close a stream the chance to lock between two pieces.
        lock.unlock();
        std::this_thread::yield();
        lock.lock();
    }
}

bool StreamFiller::FillOnce()
{
    bool worked = false;
    for (const StreamRef& stream : streams_)
        worked |= stream->Fill();
    return worked;
}

void StreamFiller::FillAll()
{
    const std::lock_guard lock(mutex_);
    while (FillOnce())
    {
    }
}

void StreamFiller::Add(StreamRef stream)
{
    {
        const std::lock_guard lock(mutex_);
        streams_.push_back(std::move(stream));
    }
    wake_.notify_one();
}

void StreamFiller::Remove(const StreamRef& stream)
{
    const std::lock_guard lock(mutex_);
    std::erase(streams_, stream);
}
} // namespace platform
