#pragma once

#include "core/maths.h"

struct HudFrame;

// The angle of the launch, before it.
void DrawStuntMeter(const HudFrame& frame, Vector2 place);
// What the keys do now.
void DrawStuntControls(const HudFrame& frame, Vector2 place);
// Round, result, and a picture of the target.
void DrawStuntPanel(const HudFrame& frame);
