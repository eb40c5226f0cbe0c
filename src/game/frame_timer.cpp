#include "game/frame_timer.h"

#include <chrono>
#include <thread>

void FrameTimer::Reset()
{
    average_.Reset();
}

void FrameTimer::SetShifts(int slow, int fast)
{
    slowShift_ = slow;
    fastShift_ = fast;
}

bool FrameTimer::Update()
{
    if (resetRequested_)
    {
        average_.Tick();
        resetRequested_ = false;
    }
    const uint32_t measured = average_.Tick();
    const uint32_t frameMs = fixedFrameMs_ ? fixedFrameMs_ : measured;
    measuredMs_ += frameMs;

    const uint32_t due = frameMs + carriedMs_;
    const uint32_t step = (kStepMs << slowShift_) >> fastShift_;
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
