#include "platform/sound_stream.h"

#include <SDL.h>

#include <algorithm>
#include <chrono>

namespace platform
{
namespace
{
constexpr float kFullScale = 32767.0f;

SDL_AudioFormat SampleFormat(int bits)
{
    return bits == 8 ? AUDIO_U8 : bits == 16 ? AUDIO_S16LSB : AUDIO_F32SYS;
}

size_t FramesOf(const PcmFormat& format, size_t bytes, int rate)
{
    const size_t frames = bytes / (format.channels * format.bits / 8);
    return frames * rate / format.rate + 1;
}
} // namespace

SoundStream::SoundStream(const PcmFormat& format, int mixRate, PcmSource source)
    : format_(format), source_(std::move(source)),
      converter_(SDL_NewAudioStream(SampleFormat(format.bits), static_cast<Uint8>(format.channels),
                                    format.rate, AUDIO_F32SYS, 2, mixRate)),
      piece_(format.pieceBytes), aheadFrames_(static_cast<size_t>(mixRate) * format.aheadMs / 1000)
{
    ringFrames_ = aheadFrames_ + FramesOf(format, format.pieceBytes, mixRate);
    ring_.resize(ringFrames_ * 2);
}

SoundStream::~SoundStream()
{
    SDL_FreeAudioStream(converter_);
}

bool SoundStream::Fill()
{
    FillRing();
    if (Ready() >= aheadFrames_ || complete_)
        return false;
    if (sourceEnded_ || !converter_)
    {
        complete_.store(true, std::memory_order_release);
        return false;
    }
    const size_t got = source_(piece_);
    SDL_AudioStreamPut(converter_, piece_.data(), static_cast<int>(got));
    if (got < piece_.size())
    {
        sourceEnded_ = true;
        SDL_AudioStreamFlush(converter_);
    }
    FillRing();
    return true;
}

// Moves converted sound into the ring as far as there is room.
void SoundStream::FillRing()
{
    while (converter_)
    {
        const size_t place = written_ % ringFrames_;
        const size_t room = std::min(ringFrames_ - Ready(), ringFrames_ - place);
        const int got =
            SDL_AudioStreamGet(converter_, &ring_[place * 2], static_cast<int>(room * 2 * sizeof(float)));
        if (got <= 0)
            return;
        written_.fetch_add(got / (2 * sizeof(float)), std::memory_order_release);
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
