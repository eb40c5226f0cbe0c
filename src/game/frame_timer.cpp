#include "game/frame_timer.h"

#include <chrono>
#include <thread>
#include <utility>

void FrameTimer::Reset()
{
    average_.Reset();
}

void FrameTimer::SetShifts(int slow, int fast)
{
    slowShift_ = slow;
    fastShift_ = fast;
}

// Nobody can drive while the process is stopped or the disk hangs, so such a frame counts as a single step.
// Where one slow frame follows another, it is the machine that is slow, and the game goes on.
uint32_t FrameTimer::MeasureFrame()
{
    constexpr uint32_t kSlowMs = 500;
    const uint32_t average = average_.Tick();
    const bool isSlow = average_.LatestMs() > kSlowMs;
    const bool wasSlow = std::exchange(wasSlow_, isSlow);
    if (!isSlow)
        return average;
    average_.Reset();
    return wasSlow ? kSlowMs : StepLengthMs();
}

bool FrameTimer::Update()
{
    if (resetRequested_)
    {
        average_.Tick();
        resetRequested_ = false;
    }
    const uint32_t measured = MeasureFrame();
    const uint32_t frameMs = fixedFrameMs_ ? fixedFrameMs_ : measured;
    measuredMs_ += frameMs;

    const uint32_t due = frameMs + carriedMs_;
    const uint32_t step = StepLengthMs();
    if (due < step)
    {
        carriedMs_ = due;
        if (due < step / 2)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        return false;
    }
    carriedMs_ = due % step;
    ++measuredFrames_;
    gameStepMs_ = ((due - carriedMs_) >> slowShift_) << fastShift_;
    realStepMs_ = (gameStepMs_ << slowShift_) >> fastShift_;
    return true;
}

uint32_t FrameTimer::FramesPerSecond()
{
    if (measuredMs_ > 500)
    {
        framesPerSecond_ = measuredFrames_ * 1000 / measuredMs_;
        measuredFrames_ = measuredMs_ = 0;
    }
    return framesPerSecond_;
}
