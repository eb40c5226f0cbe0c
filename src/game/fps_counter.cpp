#include "game/fps_counter.h"

#include "app/fonts.h"
#include "game/frame_timer.h"

void DrawFpsCounter(uint32_t, void* frameTimer)
{
    BitmapFont* font = GetFonts()->FindFont("FontMedium");
    if (!font)
        return;
    const RenderDevice& device = *GetRenderDevice();
    const float width = static_cast<float>(device.screenWidth),
                height = static_cast<float>(device.screenHeight);
    const FontDrawState state(*font, width / 640.0f, height / 480.0f, 0xFFFFFFFF, TEXT_CENTRED);
    font->Printf(width * 0.5f, 0.0f, u"%i FPS", static_cast<FrameTimer*>(frameTimer)->FramesPerSecond());
}
