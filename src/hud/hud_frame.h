#pragma once

#include "hud/hud_assets.h"
#include "hud/hud_race.h"
#include "ui/screen_canvas.h"

class CameraNode;
class HudParticles;

// Palette entries for the HUD.
enum HudColourEntry
{
    HUD_SELECTED = 33,
    HUD_WHITE = 39, // captions, other drivers
    HUD_ALERT = 40,
    HUD_OWN = 41, // the player's own name and values
    HUD_DIGITS = 42,
    HUD_WARNING = 43,
    HUD_GONE = 44,
    HUD_DIAMONDS = 45,
    HUD_CLUBS = 46,
    HUD_HEARTS = 47,
    HUD_SPADES = 48,
};

// Everything needed to draw one racer's HUD in one frame.
struct HudFrame
{
    ScreenCanvas& canvas;
    const HudAssets& assets;
    const HudRace& race;
    const HudRacer& racer; // whose HUD it is
    HudParticles& particles;
    const CameraNode* camera = nullptr; // the view below
    int stepMs = 0;                     // since the last frame; 0 while the race is paused

    float Seconds() const { return static_cast<float>(stepMs) * 0.001f; }
};
