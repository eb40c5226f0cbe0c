#include "app/event_manager.h"
#include "app/race_records.h"
#include "app/race_status.h"
#include "core/input_manager.h"
#include "hud/in_game_menu.h"
#include "race/game_mode.h"

namespace
{
// Phrases of the options that differ by the rules
struct Labels
{
    int restart, goOn, quit, quitOver; // the last once the event is over
};

Labels LabelsOf(const RaceStatus& status)
{
    if (status.rules == GR_STUNT)
        return {2154, 2163, 2178, 2180};
    if (status.rules == GR_DERBY)
        return {2156, 2164, 2177, 2180};
    if (status.mode == GM_CAREER)
        return {217, 215, 2176, 2179};
    return {217, 215, 2180, 2180};
}
} // namespace

void InGameMenu::OpenPauseMenu()
{
    if (left_ || leavingToMenus_ || restarting_ || box_ != NO_BOX)
        return;
    pausedAtOpen_ = GetRaceStatus().frozen;
    GetInputManager()->SetMode(InputManager::MENU_INPUT);
    LockPlayers(true);
    ClearScreens();
    messageBox_.Reset(false, false);
    AddOptions();
    messageBox_.PlaceButtons();
    OpenBox(PAUSE_MENU, "ingamemenu");
}

// The final table, or who is where at the moment.
int InGameMenu::ResultsScreen() const
{
    if (GetRaceStatus().mode == GM_TEST)
        return NO_SCREEN;
    if (!race_.IsOver())
        return STANDINGS;
    return GetRaceStatus().rules == GR_DERBY ? DERBY_RESULTS : FINAL_RESULTS;
}

void InGameMenu::AddOptions()
{
    constexpr int kSound = 220;
    const RaceStatus& status = GetRaceStatus();
    const Labels labels = LabelsOf(status);
    // A test of a car needs no questions.
    const bool isTest = status.mode == GM_TEST, isOver = race_.IsOver();
    const auto restart = [&]
    {
        messageBox_.AddButton(labels.restart, isTest ? EVENT_RESTART_CHOSEN : EVENT_RETRY_ASK, icons_.restart,
                              isTest ? NO_SCREEN : RETRY_QUESTION);
    };
    if (isOver)
        restart();
    else
        messageBox_.AddButton(labels.goOn, EVENT_BACK_TO_RACE, icons_.back, ResultsScreen());
    messageBox_.AddButton(kSound, EVENT_SOUND_OPTIONS_ENTER, icons_.sound, SOUND_OPTIONS);
    if (!isOver)
        restart();
    if (isTest || isOver)
        messageBox_.AddButton(isOver ? labels.quitOver : labels.quit, EVENT_RACE_LEAVE, icons_.quit,
                              ResultsScreen());
    else
        messageBox_.AddButton(labels.quit, EVENT_QUIT_ASK, icons_.quit, QUIT_QUESTION);
    if (isOver) // its screen is the results
        messageBox_.selected = messageBox_.CountButtons() - 1;
}

void InGameMenu::ClosePauseMenu()
{
    // A pause that began over a menu that was there by itself leaves it open.
    if (box_ != PAUSE_MENU || (GetRaceStatus().frozen && !pausedAtOpen_))
        return;
    CloseBox();
    LockPlayers(false);
    GetInputManager()->SetMode(InputManager::GAME_INPUT);
}
