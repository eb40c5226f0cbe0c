#include "app/event_manager.h"
#include "app/phrases.h"
#include "app/race_status.h"
#include "app/translator.h"
#include "camera/camera_manager.h"
#include "hud/in_game_menu.h"
#include "hud/online_error_screen.h"
#include "race/game_mode.h"
#include "race/race_session.h"
#include "vehicle/player.h"

#include <utility>

// What the menus over a race do only in online races.

void InGameMenu::ShowMessage(int phrase, bool offerQuit)
{
    const bool isBusy = box_ == ONLINE_MESSAGE;
    if (left_ || leavingToMenus_ || isBusy || (race_.IsOver() && GetRaceStatus().phase != PHASE_LOADED))
        return;
    message_->SetMessage(fonts_, Translator::Lookup(phrase), offerQuit);
    ClearScreens();
    messageBox_.Reset(true, false);
    OpenBox(ONLINE_MESSAGE, "start menu");
    SetScreen(ONLINE_ERROR);
}

void InGameMenu::ShowPendingMessage()
{
    if (std::exchange(waitPending_, false))
        Post(EVENT_ONLINE_MESSAGE, PHRASE_WAITING_FOR_OTHERS);
}

void InGameMenu::WatchRace()
{
    if (box_ != PAUSE_MENU)
        return;
    messageBox_.buttonsShown = messageBox_.showsBars = false;
    SetScreen(VIEW_RACE);
}

void InGameMenu::StopWatching()
{
    if (!WatchesRace())
        return;
    messageBox_.showsBars = true;
    messageBox_.ShowButtons();
    ShowSelectedScreen();
}

void InGameMenu::ShowSelectedScreen()
{
    if (!messageBox_.Selected())
        return;
    SetScreen(messageBox_.Selected()->screen);
    SetScreenLocked(false);
}

// When the driver in view finishes, the view switches to somebody else.
void InGameMenu::ChangeViewLater(int finished)
{
    constexpr int kViewMs = 4000;
    const Player* watched = GetCameraManager()->GetEntry(0).GetPlayer();
    if (!watched || watched->index != finished)
        return;
    GetEventManager()->RemoveTimer(viewTimer_);
    viewTimer_ = GetEventManager()->AddTimer(ShowNextRacer, kViewMs, this, true, true);
}

void InGameMenu::ShowNextRacer(const GameEvent*, void* menu)
{
    auto& self = *static_cast<InGameMenu*>(menu);
    self.viewTimer_ = 0;
    CameraEntry& view = GetCameraManager()->GetEntry(0);
    for (const auto& player : self.race_.session.Players())
    {
        const PlayerScore* score = self.race_.mode.FindScore(player->index);
        if (player.get() == view.GetPlayer() || !score || score->IsFinished() || score->IsOut())
            continue;
        view.SetPlayer(player.get());
        view.Reset();
        break;
    }
}
