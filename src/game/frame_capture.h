#pragma once

#include <ctime>

// Saves what was just shown: one picture, or a numbered one for each frame of a film.
class FrameCapture
{
public:
    // Without overlays the others are told to hide theirs, and to show them again afterwards.
    void RequestScreenshot(bool withOverlays);
    void StartFilm(int framesPerSecond, bool withOverlays); // 25 or 100; others count as 25
    void StopFilm();

    bool IsIdle() const { return !screenshotRequested_ && !filming_; }
    bool HidesOverlays() const { return !IsIdle() && !withOverlays_; }
    // What each frame counts while a film is taken, else 0.
    int FrameMs() const { return filming_ ? 1000 / framesPerSecond_ : 0; }

    // After each frame that was drawn and shown.
    void OnFrameShown();
    void ForgetScreenshot();

private:
    bool screenshotRequested_ = false;
    bool filming_ = false;
    bool withOverlays_ = false;
    int framesPerSecond_ = 25;
    int frame_ = 1;
    std::tm filmStart_{};
};
