#include "hud/confirmation_screen.h"

#include "app/event_manager.h"
#include "app/translator.h"

ConfirmationScreen::ConfirmationScreen(const MenuArrows& arrows, EventId answer,
                                       std::initializer_list<int> phrases)
    : box_(arrows), answer_(answer)
{
    for (const int phrase : phrases)
        question_ += (question_.empty() ? u"" : u"\n") + Translator::Lookup(phrase);
}

void ConfirmationScreen::Enter()
{
    InGameScreen::Enter();
    box_.Reset();
}

void ConfirmationScreen::HandleKeys()
{
    if (const Question::Answer answer = box_.HandleKeys())
        Post(answer_, answer == Question::YES);
}

void ConfirmationScreen::DrawContents(MenuCanvas& canvas, int elapsedMs)
{
    box_.Draw(canvas, {question_}, locked, elapsedMs, shownMs_);
}
