#include "hud/sound_options_screen.h"

#include "app/event_manager.h"
#include "app/phrases.h"
#include "app/race_status.h"
#include "app/settings.h"
#include "app/translator.h"
#include "audio/music_player.h"
#include "audio/sound_system.h"
#include "core/controller.h"
#include "core/wide_text.h"
#include "ui/menu_keys.h"

#include <algorithm>
#include <utility>

namespace
{
constexpr int kRows = 2, kMusic = 1;

int& VolumeOf(int row)
{
    auto& audio = GetSettings().audio;
    return row == kMusic ? audio.musicVolume : audio.sfxVolume;
}
} // namespace

SoundOptionsScreen::SoundOptionsScreen()
{
    MenuLayoutRows rows;
    rows.Add("TitleTextPosition", title_)
        .AddColour("TitleText", titleColour_)
        .Add("RowAdvance", rowAdvance_)
        .AddBar("LeftBar", labelBar_)
        .AddBar("RightBar", valueBar_)
        .AddCell("ParameterTitleText", label_)
        .AddCell("ParameterText", value_)
        .Add("SliderPosition", slider_)
        .Add("SliderSize", sliderSize_)
        .Add("SliderRowAdjust", sliderAdjust_)
        .AddColours("SliderBackground", sliderBack_)
        .AddColours("SliderValue", sliderFront_);
    table_.emplace("Settings.MenuTabs.SoundOptions", rows.End(), nullptr);
}

void SoundOptionsScreen::Enter()
{
    InGameScreen::Enter();
    selected_ = 0;
}

void SoundOptionsScreen::HandleKeys()
{
    constexpr int kStep = 10, kFull = 100;
    selected_ = (selected_ + MoveInMenu(CONTROLLER_BUTTON_UP, CONTROLLER_BUTTON_DOWN) + kRows) % kRows;
    // If both are pressed, right wins here.
    const int step = -MoveInMenu(CONTROLLER_BUTTON_RIGHT, CONTROLLER_BUTTON_LEFT) * kStep;
    int& volume = VolumeOf(selected_);
    const int before = std::exchange(volume, std::clamp(volume + step, 0, kFull));
    if (selected_ == kMusic && before == 0 && volume > 0 && !GetRaceRules().musicPerThrow &&
        !MusicPlayer::IsActive())
        Post(EVENT_MUSIC_PLAY_INGAME);
    if (IsMenuKeyPressed(CONTROLLER_BUTTON_SELECT, SoundSystem::MENUSFX_BACK))
        Post(EVENT_SOUND_OPTIONS_CLOSED);
}

void SoundOptionsScreen::DrawContents(MenuCanvas& canvas, int)
{
    canvas.Print({FONT_LARGE, titleColour_.Get(opacity_), TEXT_CENTRED}, title_,
                 Translator::Lookup(PHRASE_SOUND_TITLE));
    for (int row = 0; row < kRows; ++row)
        DrawRow(canvas, row);
    if (locked)
    {
        canvas.PrintWithKeys({FONT_SMALL, titleColour_.Get(opacity_), TEXT_CENTRED},
                             {title_.x, label_.At(kRows, rowAdvance_).y},
                             Translator::Lookup(PHRASE_BACK_WHEN_DONE));
    }
}

void SoundOptionsScreen::DrawRow(MenuCanvas& canvas, int row) const
{
    const bool selected = locked && row == selected_;
    const int volume = VolumeOf(row);
    labelBar_.Draw(canvas, row, rowAdvance_, labelBar_.colours.Get(selected, opacity_));
    valueBar_.Draw(canvas, row, rowAdvance_, valueBar_.colours.Get(selected, opacity_));
    canvas.Print({FONT_SMALL, label_.colours.Get(selected, opacity_), TEXT_RIGHT},
                 label_.At(row, rowAdvance_),
                 Translator::Lookup(row == kMusic ? PHRASE_SOUND_MUSIC : PHRASE_SOUND_EFFECTS));
    const auto n = static_cast<float>(row);
    canvas.FillBar({slider_.x + n * sliderAdjust_.x, slider_.y + n * (sliderAdjust_.y + rowAdvance_)},
                   sliderSize_, static_cast<float>(volume) * 0.01f, sliderBack_.Get(selected, opacity_),
                   sliderFront_.Get(selected, opacity_));
    canvas.Print({FONT_SMALL, value_.colours.Get(selected, opacity_)}, value_.At(row, rowAdvance_),
                 FormatWide(u"%d%%", volume));
}
