#pragma once

#include "render/text_effects.h"

#include <string>
#include <string_view>

struct HudFrame;

// A short text that pops up in the lower half of a view, shakes, and flies apart.
class BonusPopup
{
public:
    explicit BonusPopup(TextEffectList& effects) : effect_(effects) {}

    void Show(std::u16string_view text);
    void Clear() { text_.clear(); }
    void Draw(const HudFrame& frame);

private:
    std::u16string text_; // empty if nothing is shown
    float seconds_ = 0.0f;
    bool leaving_ = false;
    TextEffectSlot effect_;
};
