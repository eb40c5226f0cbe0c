#pragma once

#include "core/timer.h"

#include <cstdint>

// Cuts real time into the game's steps of 10 ms: what is less than a step is kept
// for the next pass, and the game never advances by anything else.
class FrameTimer
{
public:
    static constexpr uint32_t kStepMs = 10;

    // True when a step is due. Sleeps a millisecond when the next one is still far.
    bool Update();

    // Forgets the time that has gone, after something slow like loading.
    void Reset();
    // Throws one frame's time away at the next update.
    void RequestReset() { resetRequested_ = true; }

    // The game's speed: slower by 2 to the first, faster by 2 to the second.
    void SetShifts(int slow, int fast);
    // While frames are recorded each counts the same, whatever the real speed; 0 ends that.
    void SetFixedFrameMs(uint32_t ms) { fixedFrameMs_ = ms; }

    uint32_t GameStepMs() const { return gameStepMs_; } // of the last update, a multiple of 10
    uint32_t RealStepMs() const { return realStepMs_; } // what that was in real time
    // How much of the coming step has gone by already, in game time.
    uint32_t NextStepMs() const { return (carriedMs_ >> slowShift_) << fastShift_; }
    void ClearSteps() { gameStepMs_ = realStepMs_ = 0; }

    // Updates in a second, renewed twice a second while somebody asks.
    uint32_t FramesPerSecond();

private:
    FrameTimeAverage average_;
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
