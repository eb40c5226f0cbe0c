#pragma once

#include "ui/screen_canvas.h"

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <string_view>

class CameraEntry;
class Player;

// The controls of a replay: five icons that slide in on any menu key, with a caption for the current speed.
class ReplayBar
{
public:
    ReplayBar(); // loads its images

    void Begin(); // at the start of a replay, with the bar visible and no caption
    // Handles input, once a frame. That includes which car the view shows, and from which camera.
    void Update(CameraEntry& view, std::span<const std::unique_ptr<Player>> players);
    void Draw(const ScreenFonts& fonts, std::u16string_view watched, int elapsedMs);
    bool IsPaused() const { return paused_; }
    void SetSpeed() const; // to the chosen one, which a launch resets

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
    void DrawHelp(ScreenCanvas& screen, std::u16string_view watched, float y) const;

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
