#include "game/fps_counter.h"

#include "app/screen_pen.h"
#include "core/wide_text.h"
#include "game/frame_timer.h"
#include "render/screen.h"

void DrawFpsCounter(uint32_t, void* frameTimer)
{
    ScreenPen("FontMedium", 0xFFFFFFFF, TEXT_CENTRED)
        .Write(kVirtualWidth * 0.5f, 0.0f,
               FormatWide(u"%i FPS", static_cast<FrameTimer*>(frameTimer)->FramesPerSecond()));
}
