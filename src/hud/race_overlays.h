#pragma once

#include "ui/screen_canvas.h"

#include <array>
#include <cstdint>
#include <string_view>

// "3, 2, 1, GO!" and "FINISH", the largest text in a race.
class RaceOverlays
{
public:
    static constexpr int kFinishMs = 4000, kPodiumMs = 6500; // until the menu opens

    RaceOverlays(); // loads its images

    // Follows the race clock, which starts at -3000. False once it is over. The name shows whose turn it is.
    bool DrawCountdown(const ScreenFonts& fonts, int32_t clock, std::u16string_view name = {}) const;
    // Rises to the centre of the racer's view within a second.
    void DrawFinish(const ScreenFonts& fonts, const ScreenPart& view, int elapsedMs) const;
    // The place of one of the first three, beside their car.
    void DrawPodium(const ScreenFonts& fonts, const ScreenPart& view, int place, int elapsedMs) const;
    // Shown while friends still race on the same screen: the player's result, and what they are waiting for.
    void DrawWaiting(const ScreenFonts& fonts, const ScreenPart& view, std::u16string_view result,
                     std::u16string_view what) const;

private:
    std::array<SpriteSheet*, 4> countdown_{}; // three, two, one, go
    SpriteSheet *finish_ = nullptr, *finishBlur_ = nullptr;
};

// An animated waiting symbol, 64 units in size.
class LoadingSpinner
{
public:
    LoadingSpinner();
    void Draw(ScreenCanvas& canvas, float x, float y, uint32_t timeMs) const;

private:
    SpriteSheet* picture_ = nullptr;
};
