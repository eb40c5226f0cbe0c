#include "hud/online_error_screen.h"

#include "app/event_manager.h"
#include "app/phrases.h"
#include "app/race_status.h"
#include "app/translator.h"
#include "audio/sound_system.h"
#include "core/controller.h"
#include "ui/menu_keys.h"

namespace
{
constexpr float kMiddle = 320.0f, kScreenMiddle = 240.0f;

bool IsOnline()
{
    return GetRaceMode().isOnline;
}
} // namespace

OnlineErrorScreen::OnlineErrorScreen(const MenuArrows& arrows)
    : box_(arrows),
      question_(Translator::Lookup(PHRASE_ASK_LEAVE) + u"\n" + Translator::Lookup(PHRASE_WILL_NOT_COUNT))
{
}

void OnlineErrorScreen::Enter()
{
    InGameScreen::Enter();
    asks_ = closed_ = false;
}

void OnlineErrorScreen::SetMessage(const ScreenFonts& fonts, std::u16string_view text, bool offerQuit)
{
    constexpr float kWidth = 370.0f;
    message_ = fonts.Wrap(FONT_MEDIUM, text, kWidth);
    offerQuit_ = offerQuit;
}

void OnlineErrorScreen::Close(bool leaves)
{
    closed_ = true;
    Post(leaves && IsOnline() ? EVENT_ONLINE_MENU_CLOSED : EVENT_BACK_TO_RACE);
}

void OnlineErrorScreen::HandleKeys()
{
    if (asks_)
    {
        const Question::Answer answer = box_.HandleKeys();
        if (answer == Question::YES)
            Close(true);
        asks_ = answer == Question::NO_ANSWER;
        return;
    }
    if (IsMenuKeyPressed(CONTROLLER_BUTTON_START, SoundSystem::MENUSFX_SELECT))
        return Close(!offerQuit_);
    if (!offerQuit_ || !IsMenuKeyPressed(CONTROLLER_BUTTON_SELECT, SoundSystem::MENUSFX_SELECT))
        return;
    asks_ = true;
    box_.ShowAtOnce();
}

void OnlineErrorScreen::DrawContents(MenuCanvas& canvas, int elapsedMs)
{
    constexpr int kTextColour = 34;
    if (closed_ || !locked)
        return;
    const ScreenCanvas::Text look{FONT_MEDIUM, GetPaletteColour(kTextColour), TEXT_CENTRED};
    const float line = canvas.LineHeight(look), answers = kScreenMiddle + line + 2.0f;
    if (asks_)
        return box_.Draw(canvas, {question_, 2.0f, answers}, locked, elapsedMs, shownMs_);
    canvas.Fill(0.0f, 0.0f, kVirtualWidth, kVirtualHeight, 0x7F000000);
    canvas.PrintWithKeys(look, {kMiddle, kScreenMiddle - canvas.MeasureWithKeys(look, message_).height},
                         message_);
    const int first = offerQuit_ ? PHRASE_WAIT : IsOnline() ? PHRASE_LEAVE : PHRASE_CLOSE;
    canvas.PrintWithKeys(look, {kMiddle, answers}, u"#OK#" + Translator::Lookup(first));
    if (offerQuit_)
        canvas.PrintWithKeys(look, {kMiddle, answers + line}, u"#BACK#" + Translator::Lookup(PHRASE_LEAVE));
}
