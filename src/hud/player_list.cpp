#include "hud/player_list.h"

#include "hud/hud_frame.h"
#include "hud/short_text.h"

#include <algorithm>

namespace
{
constexpr HudCanvas::Text kLook{HUD_TINY, 0, TEXT_LEFT, 0.75f};

HudCanvas::Text Look(int colour)
{
    HudCanvas::Text look = kLook;
    look.colour = HudColour(colour);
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

void PlayerList::Reset(const HudRace& race)
{
    rows_ = {};
    for (size_t i = 0; i < std::min(rows_.size(), race.racers.size()); ++i)
        rows_[i] = {race.racers[i].index, static_cast<float>(race.racers[i].order)};
    width_ = 0.0f;
}

void PlayerList::Draw(const HudFrame& frame, Vector2 place, float room)
{
    constexpr float kRowsPerSecond = 10.0f, kSlidesPerSecond = 8.0f, kSlide = 200.0f;
    const HudSettings& s = frame.settings;
    const float seconds = frame.Seconds();
    for (Row& row : rows_)
        if (const HudRacer* racer = frame.race.Find(row.player))
        {
            const float target = static_cast<float>(racer->order);
            row.place = seconds > 0.0f ? MoveTowards(row.place, target, kRowsPerSecond * seconds) : target;
        }
    visible_ = MoveTowards(visible_, isOpen ? 1.0f : 0.0f, kSlidesPerSecond * seconds);
    if (visible_ <= 0.0f)
        return;

    HudCanvas& canvas = frame.canvas;
    if (width_ == 0.0f)
        for (const HudRacer& racer : frame.race.racers)
            width_ = std::max(width_, canvas.WidthOf(kLook, racer.name) + 10);
    const float x = place.x - (1 - visible_) * kSlide;
    const float numberWidth = canvas.WidthOf(kLook, u"8. ");
    const float count = static_cast<float>(frame.race.racers.size());
    const float rowHeight = std::min(s.playerListNameYSize, (room - s.playerListYExtra) / count);
    const float height = count * rowHeight + s.playerListYExtra;
    canvas.DrawPlate(frame.sprites.leftBar, canvas.left, place.y, x + numberWidth + width_ - canvas.left,
                     height);

    const auto rowAt = [&](float number)
    { return place.y + s.playerListYExtra / 2 + (number - 1) * rowHeight; };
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
            canvas.Write(Look(!isDriven                        ? HUD_GONE
                              : number == frame.racer.position ? HUD_OWN
                                                               : HUD_WHITE),
                         x, rowAt(static_cast<float>(number)), ShortText().Number(number).Add(u"."));
    }
    for (const Row& row : rows_)
        if (const HudRacer* racer = frame.race.Find(row.player))
        {
            const float y = rowAt(row.place);
            canvas.Write(Look(IsGone(*racer)                      ? HUD_GONE
                              : racer->index == frame.racer.index ? HUD_OWN
                                                                  : HUD_WHITE),
                         x + numberWidth + 2, y, racer->name);
            if (frame.race.online)
                canvas.Use(frame.sprites.listIcon)
                    .Draw(x + numberWidth - 30, y + 2, 1.0f, 1.0f, racer->colour);
        }
}
