#pragma once

#include "hud/hud_assets.h"
#include "hud/hud_race.h"
#include "ui/screen_canvas.h"

class CameraNode;
class HudParticles;

// Entries of the palette that the displays of a race use.
enum HudColourEntry
{
    HUD_WHITE = 39, // captions, other drivers
    HUD_ALERT = 40,
    HUD_OWN = 41, // the player's own name and values
    HUD_DIGITS = 42,
    HUD_WARNING = 43,
    HUD_GONE = 44,
};

// What the displays of one racer are drawn with, in one picture.
struct HudFrame
{
    ScreenCanvas& canvas;
    const HudAssets& assets;
    const HudRace& race;
    const HudRacer& racer; // whose displays they are
    HudParticles& particles;
    const CameraNode* camera = nullptr; // of the picture below
    int stepMs = 0;                     // since the last picture; 0 while the race is paused

    float Seconds() const { return static_cast<float>(stepMs) * 0.001f; }
};
