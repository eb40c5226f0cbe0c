#include "hud/player_list.h"

#include "hud/hud_frame.h"
#include "hud/hud_sprites.h"
#include "hud/short_text.h"

#include <algorithm>

namespace
{
const MappedProperty kRows[] = {
    Mapped("PlayerListOffset", &ListLook::playerListOffset),
    Mapped("PlayerListNameYSize", &ListLook::playerListNameYSize),
    Mapped("PlayerListYExtra", &ListLook::playerListYExtra),
    kMappedEnd,
};

constexpr ScreenCanvas::Text kLook{FONT_TINY, 0, TEXT_LEFT, 0.75f};

ScreenCanvas::Text Look(int colour)
{
    ScreenCanvas::Text look = kLook;
    look.colour = GetPaletteColour(colour);
    return look;
}

float MoveTowards(float from, float to, float step)
{
    return from < to ? std::min(from + step, to) : std::max(from - step, to);
}

bool IsGone(const HudRacer& racer)
{
    return racer.wrecked || racer.isOut;
}
} // namespace

ListLook::ListLook() : table_("Settings.HUD", kRows, this)
{
    LoadHudSprites("HUD", BLEND_ALPHA, {{"HUD_player_list_icon", &listIcon}});
}

void PlayerList::Reset(const HudRace& race)
{
    rows_ = {};
    for (size_t i = 0; i < std::min(rows_.size(), race.racers.size()); ++i)
        rows_[i] = {race.racers[i].index, static_cast<float>(race.racers[i].order)};
    width_ = 0.0f;
}

// Names slide to their new rows.
void PlayerList::Move(const HudFrame& frame)
{
    constexpr float kRowsPerSecond = 10.0f, kSlidesPerSecond = 8.0f;
    const float seconds = frame.Seconds();
    for (Row& row : rows_)
        if (const HudRacer* racer = frame.race.Find(row.player))
        {
            const float target = static_cast<float>(racer->order);
            row.place = seconds > 0.0f ? MoveTowards(row.place, target, kRowsPerSecond * seconds) : target;
        }
    visible_ = MoveTowards(visible_, isOpen ? 1.0f : 0.0f, kSlidesPerSecond * seconds);
}

void PlayerList::Draw(const HudFrame& frame, Vector2 place, float room)
{
    constexpr float kSlide = 200.0f;
    Move(frame);
    if (visible_ <= 0.0f)
        return;

    const ListLook& s = frame.assets.list;
    ScreenCanvas& canvas = frame.canvas;
    if (width_ == 0.0f)
        for (const HudRacer& racer : frame.race.racers)
            width_ = std::max(width_, canvas.WidthOf(kLook, racer.name) + 10);
    const float numberWidth = canvas.WidthOf(kLook, u"8. ");
    const float count = static_cast<float>(frame.race.racers.size());
    const float rowHeight = std::min(s.playerListNameYSize, (room - s.playerListYExtra) / count);
    const float x = place.x - (1 - visible_) * kSlide;
    canvas.DrawPlate(frame.assets.bars.leftBar, canvas.left, place.y, x + numberWidth + width_ - canvas.left,
                     count * rowHeight + s.playerListYExtra);
    const Vector2 first{x, place.y + s.playerListYExtra / 2};
    WriteNumbers(frame, first, rowHeight);
    WriteNames(frame, {x + numberWidth, first.y}, rowHeight);
}

// Tied drivers share a number.
void PlayerList::WriteNumbers(const HudFrame& frame, Vector2 first, float rowHeight)
{
    for (int number = 1; number <= static_cast<int>(frame.race.racers.size()); ++number)
    {
        bool isHeld = false, isDriven = false;
        for (const HudRacer& racer : frame.race.racers)
            if (racer.position == number)
            {
                isHeld = true;
                isDriven = isDriven || !racer.wrecked;
            }
        if (isHeld)
            frame.canvas.Write(Look(!isDriven                        ? HUD_GONE
                                    : number == frame.racer.position ? HUD_OWN
                                                                     : HUD_WHITE),
                               first.x, first.y + static_cast<float>(number - 1) * rowHeight,
                               ShortText().Number(number).Add(u"."));
    }
}

void PlayerList::WriteNames(const HudFrame& frame, Vector2 first, float rowHeight) const
{
    for (const Row& row : rows_)
        if (const HudRacer* racer = frame.race.Find(row.player))
        {
            const float y = first.y + (row.place - 1) * rowHeight;
            frame.canvas.Write(Look(IsGone(*racer)                      ? HUD_GONE
                                    : racer->index == frame.racer.index ? HUD_OWN
                                                                        : HUD_WHITE),
                               first.x + 2, y, racer->name);
            if (frame.race.online)
                frame.canvas.Use(frame.assets.list.listIcon)
                    .Draw(first.x - 30, y + 2, 1.0f, 1.0f, racer->colour);
        }
}
