#pragma once

#include "hud/hud_settings.h"
#include "hud/hud_sprites.h"
#include "ui/screen_canvas.h"

// What the displays of all racers share while a race runs.
struct HudAssets
{
    HudAssets(int rules, bool splitScreen) : sprites(rules, splitScreen) {}

    HudSettingsTable settings;
    HudSprites sprites;
    ScreenFonts fonts;
};
