#pragma once

#include "ui/screen_canvas.h"

#include <array>
#include <cstdint>
#include <string_view>

// "3, 2, 1, GO!" and "FINISH": the largest things of a race.
class RaceOverlays
{
public:
    static constexpr int kFinishMs = 4000, kPodiumMs = 6500; // then the menu opens

    RaceOverlays(); // loads its pictures

    // By the race clock, which stands at -3000 until the start. False once it is over. A name shows
    // whose turn it is.
    bool DrawCountdown(const ScreenFonts& fonts, int32_t clock, std::u16string_view name = {}) const;
    // Rises into the middle of its racer's view within a second.
    void DrawFinish(const ScreenFonts& fonts, const ScreenPart& view, int elapsedMs) const;
    // The place of one of the first three, beside his car.
    void DrawPodium(const ScreenFonts& fonts, const ScreenPart& view, int place, int elapsedMs) const;
    // Afterwards, while friends still drive on the same screen: what became of him, and what he waits for.
    void DrawWaiting(const ScreenFonts& fonts, const ScreenPart& view, std::u16string_view result,
                     std::u16string_view what) const;

private:
    std::array<SpriteSheet*, 4> countdown_{}; // three, two, one, go
    SpriteSheet *finish_ = nullptr, *finishBlur_ = nullptr;
};

// The sign that something is being waited for, 64 units large.
class LoadingSpinner
{
public:
    LoadingSpinner();
    void Draw(ScreenCanvas& canvas, float x, float y, uint32_t timeMs) const;

private:
    SpriteSheet* picture_ = nullptr;
};
