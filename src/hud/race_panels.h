#pragma once

#include "ui/screen_canvas.h"

struct HudFrame;

// The bars at the edges of a view and what stands on them, which depends on the rules.

// Draws the bars, the middle one as visible as told. Gives the width that a text between them has.
float DrawBars(const HudFrame& frame, float middleOpacity);
// In the lower half of a split screen the left bars stand at the bottom, since the map lies
// between the views.
bool HasBarsBelow(const HudFrame& frame);
// Place and laps, cars that are left, the result of a stunt, or the top speed.
void DrawRacePanel(const HudFrame& frame);
// For who has finished and watches the others.
void DrawRaceViewer(const HudFrame& frame);
// In an online stunt: whose throw is seen, and the key for another camera.
void DrawSpectatorBar(const HudFrame& frame, std::u16string_view watched);
