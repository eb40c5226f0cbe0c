#include "game/screen_fade.h"

#include "render/render_device.h"
#include "render/screen.h"

#include <cmath>

namespace
{
constexpr float kUsualSeconds = 0.3f;
}

void ScreenFade::Start(float seconds, float from, float to, uint32_t colour)
{
    active_ = true;
    elapsed_ = 0.0f;
    duration_ = seconds == 0.0f ? kUsualSeconds : seconds;
    from_ = from;
    to_ = to;
    colour_ = colour & 0xFFFFFF;
}

void ScreenFade::FadeIn(float seconds, uint32_t colour)
{
    Start(seconds, 1.0f, 0.0f, colour);
}

void ScreenFade::FadeOut(float seconds)
{
    Start(seconds, 0.0f, 1.0f, 0);
}

ScreenFade::Ended ScreenFade::Draw(float elapsedSeconds, Material* material)
{
    elapsed_ += elapsedSeconds;
    const float share = elapsed_ / duration_;
    Ended ended = GOES_ON;
    if (share > 1.0f)
    {
        active_ = false;
        ended = to_ > from_ ? FADED_OUT : FADED_IN;
    }
    float alpha = from_ + (to_ - from_) * std::fmin(share, 1.0f);
    if (colour_ != 0) // a flash fades quickly
        alpha = std::pow(alpha, 4.0f);

    RenderDevice* device = GetRenderDevice();
    device->Begin2D();
    device->SetSpriteMaterial(material);
    device->AddSprite({0.0f, 0.0f, static_cast<float>(device->screenWidth),
                       static_cast<float>(device->screenHeight), 0.0f, 0.0f, 1.0f, 1.0f,
                       WithAlpha(colour_ | 0xFF000000, alpha)});
    device->End2D();
    return ended;
}
