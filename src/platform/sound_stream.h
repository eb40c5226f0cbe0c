#pragma once

#include <atomic>
#include <condition_variable>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <span>
#include <thread>
#include <vector>

struct SwrContext;

namespace platform
{
// Raw sound delivered in pieces.
struct PcmFormat
{
    int rate = 44100;
    int channels = 2;
    int bits = 16;         // 8 is unsigned, 16 signed, 32 floating point
    size_t pieceBytes = 0; // the size of every request
    int aheadMs = 150;     // how far ahead sound is requested
};

// Fills the piece and returns the number of bytes written. Fewer than requested means the end.
using PcmSource = std::function<size_t(std::span<std::byte>)>;

// A sound decoded while it plays. One thread fills it, the mixing thread reads it.
class SoundStream
{
public:
    SoundStream(const PcmFormat& format, int mixRate, PcmSource source);
    ~SoundStream();
    SoundStream(const SoundStream&) = delete;
    SoundStream& operator=(const SoundStream&) = delete;

    bool IsMono() const { return format_.channels == 1; }
    // True once the last frame has been mixed.
    bool HasEnded() const { return ended_.load(std::memory_order_acquire); }

    // Decodes one more piece. False if enough is ready.
    bool Fill();
    // Fills planes in the 16-bit range and returns the number of frames written.
    size_t Read(std::span<float> left, std::span<float> right);

private:
    size_t Ready() const { return written_.load(std::memory_order_acquire) - read_; }
    void FillRing(int frames);

    PcmFormat format_;
    PcmSource source_;
    SwrContext* converter_;
    std::vector<std::byte> piece_;
    bool sourceEnded_ = false;

    // Stereo frames at the mixer's rate. `written_` and `read_` only grow.
    std::vector<float> ring_;
    size_t ringFrames_;
    size_t aheadFrames_;
    std::atomic<size_t> written_ = 0;
    std::atomic<size_t> read_ = 0;
    std::atomic<bool> complete_ = false; // nothing more will be written
    std::atomic<bool> ended_ = false;
};
using StreamRef = std::shared_ptr<SoundStream>;

// Keeps all open streams filled, on its own thread or on request.
class StreamFiller
{
public:
    ~StreamFiller() { StopThread(); }

    void StartThread();
    void StopThread();
    bool HasThread() const { return thread_.joinable(); }
    void FillAll();

    void Add(StreamRef stream);
    // Once this returns, the stream's source is not running and never runs again.
    void Remove(const StreamRef& stream);

private:
    bool FillOnce();
    void Run();

    std::mutex mutex_;
    std::condition_variable wake_;
    std::vector<StreamRef> streams_;
    bool stop_ = false;
    std::thread thread_;
};
} // namespace platform
