#include "game/fps_counter.h"

#include "app/fonts.h"
#include "game/frame_timer.h"
#include "render/screen.h"

void DrawFpsCounter(uint32_t, void* frameTimer)
{
    BitmapFont* font = GetFonts()->FindFont("FontMedium");
    if (!font)
        return;
    const auto [scaleX, scaleY] = ScreenScale();
    const FontDrawState state(*font, scaleX, scaleY, 0xFFFFFFFF, TEXT_CENTRED);
    font->Printf(kVirtualWidth * 0.5f * scaleX, 0.0f, u"%i FPS",
                 static_cast<FrameTimer*>(frameTimer)->FramesPerSecond());
}
