#pragma once

#include "core/mapped_property.h"
#include "core/maths.h"
#include "render/text_effects.h"

#include <array>
#include <cstdint>

class SpriteSheet;
struct HudFrame;

// Where bonuses stand, and their stars.
struct CrashLook
{
    CrashLook();

    Vector2 crashOffset;
    float crashIconYOffset = 0.0f;

    SpriteSheet* bonusIcon = nullptr;
    SpriteSheet* bonusGlow = nullptr;

private:
    MappedTable table_;
};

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
