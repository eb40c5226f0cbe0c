#include "frontend/menu_fade.h"

#include "app/event_ids.h"
#include "app/event_manager.h"
#include "render/render_device.h"
#include "render/screen.h"

#include <algorithm>

namespace
{
constexpr float kFadeMs = 300.0f;
} // namespace

// A fade can be reversed halfway.
void MenuFade::Start(float wanted)
{
    wanted_ = wanted;
    Post(EVENT_MENU_TRIGGER, FADE_STARTS);
    if (!IsRunning()) // already as dark as requested
        Post(EVENT_MENU_TRIGGER, FADE_ENDS);
}

void MenuFade::Update(uint32_t ms)
{
    if (!IsRunning())
        return;
    const float step = static_cast<float>(ms) / kFadeMs;
    darkness_ = std::clamp(wanted_, darkness_ - step, darkness_ + step);
    if (!IsRunning())
        Post(EVENT_MENU_TRIGGER, FADE_ENDS);
}

void MenuFade::Draw(Material& plain) const
{
    if (darkness_ == 0.0f)
        return;
    RenderDevice& device = *GetRenderDevice();
    device.SetSpriteMaterial(&plain);
    device.AddSprite({0.0f, 0.0f, static_cast<float>(device.screenWidth),
                      static_cast<float>(device.screenHeight), 0.0f, 0.0f, 1.0f, 1.0f,
                      WithAlpha(0xFF000000, darkness_)});
}
