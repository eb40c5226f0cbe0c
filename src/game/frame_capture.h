#pragma once

#include <ctime>

// Saves the frame that was just shown: a single screenshot, or numbered images for a film.
class FrameCapture
{
public:
    // Without overlays, listeners are told to hide theirs and to show them again afterwards.
    void RequestScreenshot(bool withOverlays);
    void StartFilm(int framesPerSecond, bool withOverlays); // 25 or 100; anything else counts as 25
    void StopFilm();

    bool IsIdle() const { return !screenshotRequested_ && !filming_; }
    bool HidesOverlays() const { return !IsIdle() && !withOverlays_; }
    // The duration of a frame while filming, else 0.
    int FrameMs() const { return filming_ ? 1000 / framesPerSecond_ : 0; }

    // Call after each frame that was drawn and presented.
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
