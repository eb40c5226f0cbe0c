#pragma once

#include "core/maths.h"
#include "render/text_effects.h"

#include <array>
#include <cstdint>

struct HudFrame;

// "KNOCKOUT!" What a racer did to others, one after the other, with as many stars as it is worth.
class CrashBonuses
{
public:
    explicit CrashBonuses(TextEffectList& effects) : effect_(effects) {}

    void Clear() { count_ = 0; }
    // One of the events from EVENT_PLAYER_SUPER_FLIP on; others are nothing to boast of.
    void Add(int event, int32_t time);
    void Draw(const HudFrame& frame, Vector2 place);

private:
    struct Entry
    {
        int phrase = 0;
        int stars = 0;
        int32_t start = 0; // race clock
    };

    void Show(int32_t time);

    std::array<Entry, 16> entries_;
    int count_ = 0;
    TextEffectSlot effect_;
};
