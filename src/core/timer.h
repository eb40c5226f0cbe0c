#pragma once

#include <array>
#include <cstdint>

// Elapsed time in whole milliseconds, without drift: each tick carries its remainder over to the next.
class Timer
{
public:
    Timer() { Reset(); }
    void Reset();
    void Tick();

    uint32_t TotalMs() const { return totalMs_; }
    uint32_t LastMs() const { return lastMs_; }

    // Nanoseconds, never running backwards. Tests set their own clock; null restores the real one.
    using Clock = uint64_t (*)();
    static void SetClock(Clock clock);

private:
    uint64_t last_ = 0;
    uint64_t carried_ = 0;
    uint32_t totalMs_ = 0;
    uint32_t lastMs_ = 0;
};

// The average of the last eight frame times; until there are eight, the latest one.
class FrameTimeAverage
{
public:
    void Reset();
    uint32_t Tick();
    uint32_t LatestMs() const { return timer_.LastMs(); }

private:
    Timer timer_;
    std::array<uint32_t, 8> ring_{};
    uint32_t counted_ = 0;
    uint32_t index_ = 0;
    uint32_t sum_ = 0;
    uint32_t carried_ = 0;
};
