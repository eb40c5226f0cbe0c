#pragma once

#include <cstdint>

// An overlay that shows the frame rate at the top of the screen. Its object is the FrameTimer.
void DrawFpsCounter(uint32_t realStepMs, void* frameTimer);
