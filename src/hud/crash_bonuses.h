#pragma once

#include "core/mapped_property.h"
#include "core/maths.h"
#include "render/text_effects.h"

#include <array>
#include <cstdint>

class SpriteSheet;
struct HudFrame;

// Positions and star icons.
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

// "KNOCKOUT!" What a player did to others, one bonus at a time, with a star rating.
class CrashBonuses
{
public:
    explicit CrashBonuses(TextEffectList& effects) : effect_(effects) {}

    void Clear() { count_ = 0; }
    // Takes an event from EVENT_PLAYER_SUPER_FLIP on; events without a bonus are ignored.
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
