#pragma once

#include "app/event_ids.h"
#include "hud/in_game_screen.h"
#include "ui/question.h"

#include <initializer_list>
#include <string>

// Asks whether to leave or to restart. Posts the answer as an event, with 1 for yes.
class ConfirmationScreen : public InGameScreen
{
public:
    // Each phrase starts a new line.
    ConfirmationScreen(const MenuArrows& arrows, EventId answer, std::initializer_list<int> phrases);

    void Enter() override;

private:
    void HandleKeys() override;
    void DrawContents(MenuCanvas& canvas, int elapsedMs) override;

    Question box_;
    const EventId answer_;
    std::u16string question_;
};
