#pragma once

#include "ui/screen_canvas.h"

#include <array>
#include <cstdint>

// The keys of a recording: five icons that slide in when a menu key is touched, and a word about
// how it plays.
class ReplayBar
{
public:
    ReplayBar(); // loads its pictures

    void Begin();  // with a recording: the bar is there, and nothing is said
    void Update(); // input, once a frame
    void Draw(const ScreenFonts& fonts, int elapsedMs);

private:
    enum Icon
    {
        STOP,
        REWIND,
        PAUSE,
        FAST,
        SLOW,
        ICONS,
    };
    enum Place
    {
        HIDDEN,
        COMING,
        SHOWN,
        GOING,
    };

    void Confirm();
    void Slide(int elapsedMs);
    void DrawCaption(ScreenCanvas& screen, int elapsedMs);

    std::array<SpriteSheet*, ICONS> icons_{};
    SpriteSheet* glow_ = nullptr;
    int selected_ = -1; // none yet
    bool paused_ = false, slow_ = false, fast_ = false;
    bool touched_ = false;
    Place place_ = SHOWN;
    int slideMs_ = 0;
    int idleMs_ = 0;
    int captionMs_ = 0;
    int glowMs_ = 0;
};
