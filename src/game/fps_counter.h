#pragma once

#include <cstdint>

// Writes how often the picture is renewed at the top of the screen. An overlay; the
// object is the FrameTimer.
void DrawFpsCounter(uint32_t realStepMs, void* frameTimer);
