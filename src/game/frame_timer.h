#pragma once

#include "core/timer.h"
#include "core/units.h"

#include <cstdint>

// Divides real time into game steps of 10 ms. The remainder is carried over to the next pass, so the game
// only ever advances by whole steps.
class FrameTimer
{
public:
    static constexpr uint32_t kStepMs = kGameStepMs;

    // True when a step is due. Sleeps for a millisecond if the next one is still far off.
    bool Update();

    // Discards the time that has passed, after something slow such as loading.
    void Reset();
    // Discards the time of one frame at the next update.
    void RequestReset() { resetRequested_ = true; }

    // Game speed: halved `slow` times, doubled `fast` times.
    void SetShifts(int slow, int fast);
    // Every frame counts as this long, however long it takes; 0 returns to real time. For filming.
    void SetFixedFrameMs(uint32_t ms) { fixedFrameMs_ = ms; }

    uint32_t GameStepMs() const { return gameStepMs_; } // in the last update, a multiple of 10
    uint32_t RealStepMs() const { return realStepMs_; } // the same in real time
    // How far the next step has progressed, in game time.
    uint32_t NextStepMs() const { return (carriedMs_ >> slowShift_) << fastShift_; }
    void ClearSteps() { gameStepMs_ = realStepMs_ = 0; }

    // Updated twice a second as long as somebody asks.
    uint32_t FramesPerSecond();

private:
    uint32_t MeasureFrame();
    uint32_t StepLengthMs() const { return (kStepMs << slowShift_) >> fastShift_; } // in real time

    FrameTimeAverage average_;
    bool wasSlow_ = false;
    uint32_t carriedMs_ = 0;
    uint32_t gameStepMs_ = 0;
    uint32_t realStepMs_ = 0;
    uint32_t fixedFrameMs_ = 0;
    int slowShift_ = 0;
    int fastShift_ = 0;
    bool resetRequested_ = false;

    uint32_t measuredMs_ = 0;
    uint32_t measuredFrames_ = 0;
    uint32_t framesPerSecond_ = 0;
};
