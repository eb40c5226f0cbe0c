#include "hud/bonus_popup.h"

#include "core/mersenne_twister.h"
#include "hud/hud_frame.h"

#include <algorithm>
#include <utility>

void BonusPopup::Show(std::u16string_view text)
{
    text_ = text;
    seconds_ = 0.0f;
    leaving_ = false;
    effect_.Restart(TextEffect::TypeIn, 0.6f);
}

void BonusPopup::Draw(const HudFrame& frame)
{
    constexpr float kStays = 1.1f, kLeaves = 0.3f, kShakes = 0.6f, kReach = 10.0f;
    if (text_.empty())
        return;
    seconds_ += frame.Seconds();
    if (seconds_ > kStays + kLeaves)
        return text_.clear();
    if (seconds_ > kStays && !std::exchange(leaving_, true))
        effect_.Restart(TextEffect::ZoomOut, kLeaves);
    const float opacity = std::min(1 - (seconds_ - kStays) / kLeaves, 1.0f);
    const float shake = frame.stepMs > 0 ? std::max(1 - seconds_ / kShakes, 0.0f) * kReach : 0.0f;
    const ScreenCanvas& canvas = frame.canvas;
    frame.canvas.WriteWith(effect_, {FONT_NUMBERS, WithAlpha(0xFFFFFFFF, opacity), TEXT_CENTRED},
                           canvas.left + canvas.width * 0.5f + shake * EffectsRandom().SignedFloat(),
                           canvas.top + canvas.height * 0.8f + shake * EffectsRandom().SignedFloat(), text_);
}
