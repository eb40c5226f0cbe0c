#include "hud/crash_bonuses.h"

#include "app/event_ids.h"
#include "app/phrases.h"
#include "app/settings.h"
#include "app/translator.h"
#include "hud/hud_frame.h"
#include "hud/hud_sprites.h"

#include <algorithm>
#include <numbers>

namespace
{
const MappedProperty kRows[] = {
    Mapped("CrashOffset", &CrashLook::crashOffset),
    Mapped("CrashIconYOffset", &CrashLook::crashIconYOffset),
    kMappedEnd,
};

constexpr int kLeastMs = 200; // when others are queued
constexpr int kFullMs = 1500;
constexpr int kFadeMs = 375; // at the end

struct Bonus
{
    int event, phrase, stars;
};
constexpr Bonus kBonuses[] = {
    {EVENT_PLAYER_SUPER_FLIP, PHRASE_DID_FLIP, 2},        {EVENT_PLAYER_WHAMMO, PHRASE_DID_WALLOP, 1},
    {EVENT_PLAYER_POWER_HIT, PHRASE_DID_HIT_HARD, 2},     {EVENT_PLAYER_BLAST_OUT, PHRASE_DID_KNOCK_OUT, 3},
    {EVENT_PLAYER_RAGDOLLED, PHRASE_DID_THROW_DRIVER, 4}, {EVENT_PLAYER_WRECKED_OTHER, PHRASE_DID_WRECK, 5},
};

// The stars fly in one after the other, faster if there are more.
void DrawStars(const HudFrame& frame, int count, int ageMs, Vector2 place, float opacity)
{
    constexpr float kGap = 2.0f, kTurn = -std::numbers::pi_v<float> / 2;
    const float number = static_cast<float>(count), hurry = 1 / (0.2f * number + 0.8f);
    const float progress = static_cast<float>(ageMs) * 0.001f / (0.2f * hurry);
    for (const SpriteSheet* picture : {frame.assets.crashes.bonusGlow, frame.assets.crashes.bonusIcon})
    {
        const SpriteSheet& star = frame.canvas.Use(picture);
        const float width = star.Current().width, height = star.Current().height;
        for (int i = 0; i < count; ++i)
        {
            const float share = std::clamp(progress - 0.2f * static_cast<float>(i), 0.0f, 1.0f);
            star.DrawRotated({}, {0.5f, 0.5f}, place.x + static_cast<float>(i) * (width + kGap) + width / 2,
                             place.y + height / 2, kTurn * (1 - share) * hurry,
                             std::min(2 * share, 1.0f) * opacity, 3 * (1 - share) + 1);
        }
    }
}
} // namespace

CrashLook::CrashLook() : table_("Settings.HUD", kRows, this)
{
    LoadHudSprites("HUD", BLEND_ALPHA, {{"HUD_bonus_icon", &bonusIcon}});
    LoadHudSprites("HUD", BLEND_ADD_ALPHA, {{"HUD_bonus_icon_additive", &bonusGlow}});
}

void CrashBonuses::Add(int event, int32_t time)
{
    const auto* bonus = std::ranges::find(kBonuses, event, &Bonus::event);
    if (bonus == std::end(kBonuses) || !GetSettings().game.showBonus ||
        count_ == static_cast<int>(entries_.size()))
        return;
    entries_[count_++] = {bonus->phrase, bonus->stars, time};
    if (count_ == 1)
        Show(time);
}

// Starts showing the first in the queue.
void CrashBonuses::Show(int32_t time)
{
    entries_[0].start = time;
    effect_.Restart(TextEffect::ZoomIn, 0.2f);
}

void CrashBonuses::Draw(const HudFrame& frame, Vector2 place)
{
    if (count_ == 0)
        return;
    const Entry& shown = entries_[0];
    const int age = frame.race.clock - shown.start;
    const float opacity =
        count_ == 1 ? std::clamp(static_cast<float>(kFullMs - age) / kFadeMs, 0.0f, 1.0f) : 1.0f;
    const ScreenCanvas::Text look{FONT_NUMBERS, GetPaletteColour(HUD_DIGITS, opacity), TEXT_LEFT, 0.75f};
    const std::u16string& text = Translator::Lookup(shown.phrase);
    constexpr float kGap = 8.0f;
    DrawStars(
        frame, shown.stars, age,
        {place.x + frame.canvas.WidthOf(look, text) + kGap, place.y + frame.assets.crashes.crashIconYOffset},
        opacity);
    frame.canvas.WriteWith(effect_, look, place.x, place.y, text);

    if (age <= (count_ > 1 ? kLeastMs : kFullMs))
        return;
    std::move(entries_.begin() + 1, entries_.begin() + count_, entries_.begin());
    if (--count_ > 0)
        Show(frame.race.clock);
}
