#include "core/timer.h"

#include <chrono>

namespace
{
constexpr uint64_t kNanosecondsPerMs = 1'000'000;

uint64_t SteadyClock()
{
    return std::chrono::duration_cast<std::chrono::nanoseconds>(
               std::chrono::steady_clock::now().time_since_epoch())
        .count();
}

Timer::Clock currentClock = SteadyClock;
} // namespace

void Timer::SetClock(Clock clock)
{
    currentClock = clock ? clock : SteadyClock;
}

void Timer::Reset()
{
    last_ = currentClock();
    carried_ = 0;
    totalMs_ = lastMs_ = 0;
}

void Timer::Tick()
{
    const uint64_t now = currentClock();
    const uint64_t elapsed = now - last_ + carried_;
    lastMs_ = static_cast<uint32_t>(elapsed / kNanosecondsPerMs);
    carried_ = elapsed % kNanosecondsPerMs;
    totalMs_ += lastMs_;
    last_ = now;
}

void FrameTimeAverage::Reset()
{
    *this = FrameTimeAverage{};
}

uint32_t FrameTimeAverage::Tick()
{
    timer_.Tick();
    const uint32_t frame = timer_.LastMs();
    sum_ += frame - ring_[index_];
    ring_[index_] = frame;
    index_ = (index_ + 1) % ring_.size();
    if (counted_ < ring_.size())
    {
        ++counted_;
        return frame;
    }
    const uint32_t sum = sum_ + carried_;
    carried_ = sum % ring_.size();
    return sum / ring_.size();
}
