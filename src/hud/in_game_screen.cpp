#include "hud/in_game_screen.h"

#include "app/palette.h"
#include "app/race_status.h"
#include "race/game_mode.h"
#include "race/race_event.h"

namespace
{
constexpr int kFadeMs = 300;
}

std::u16string_view MenuRace::NameOf(int record) const
{
    return event.players[record].name;
}

bool MenuRace::IsLocal(int record) const
{
    return event.players[record].type == PLAYERTYPE_LOCAL;
}

uint32_t MenuRace::RowColour(int record, const MenuColours& colours, float opacity) const
{
    constexpr float kDarker = 0.3f; // so that the text stands out, above all on yellow
    if (GetRaceMode().splitsScreen && IsLocal(record))
        return WithAlpha(MixColours(GetPlayerColour(record), 0xFF000000, kDarker),
                         colours.selected.alpha * opacity);
    return colours.Get(IsLocal(record), opacity);
}

bool MenuRace::IsOver() const
{
    return mode.AreAllPlayersDone() || mode.AreAllRemotePlayersDone();
}

void InGameScreen::Enter()
{
    Leave();
    shownMs_ = 0;
}

void InGameScreen::Leave()
{
    opacity_ = 0.0f;
    fading_ = locked = false;
}

void InGameScreen::StartFadeIn()
{
    StartFade(1.0f);
}

void InGameScreen::StartFadeOut()
{
    StartFade(0.0f);
}

// Reversing a fade halfway takes only as long as it has run.
void InGameScreen::StartFade(float to)
{
    from_ = fading_ ? opacity_ : 1.0f - to;
    fadeMs_ = fading_ ? kFadeMs - fadeMs_ : 0;
    to_ = to;
    fading_ = true;
}

void InGameScreen::Update()
{
    if (fading_)
    {
        const float share = static_cast<float>(fadeMs_) / kFadeMs;
        fading_ = share < 1.0f;
        opacity_ = fading_ ? from_ + (to_ - from_) * share : to_;
    }
    if (locked)
        HandleKeys();
}

// Time advances with the frames drawn, so screens also fade while the race is paused.
void InGameScreen::Draw(MenuCanvas& canvas, int elapsedMs)
{
    shownMs_ += elapsedMs;
    if (fading_)
        fadeMs_ += elapsedMs;
    DrawContents(canvas, elapsedMs);
}
