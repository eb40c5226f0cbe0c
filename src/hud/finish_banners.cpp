#include "hud/finish_banners.h"

#include "app/event_ids.h"
#include "app/event_manager.h"
#include "app/race_status.h"
#include "hud/in_game_screen.h"
#include "hud/race_overlays.h"
#include "race/game_mode.h"
#include "race/race_session.h"
#include "vehicle/player.h"

#include <algorithm>

bool FinishBanners::Add(int player)
{
    const auto& players = race_.session.Players();
    const auto found = std::ranges::find(players, player, [](const auto& p) { return p->index; });
    const bool isKnown = IsOver(player) || std::ranges::count(banners_, player, &Banner::player) > 0;
    if (found == players.end() || isKnown || GetRaceStatus().replay)
        return false;
    const bool isLocal = (*found)->GetType() == PLAYERTYPE_LOCAL;
    if (!isLocal && !race_.IsOver())
        return true;
    const int duration = isLocal ? RaceOverlays::kFinishMs : 0;
    banners_.push_back({player, GetEventManager()->AddTimer(OnTimer, duration, this, true, true)});
    if (isLocal)
        (*found)->controls.held |= PlayerControls::HOLD_CAR;
    return true;
}

void FinishBanners::ShowPodium(int player)
{
    const auto banner = std::ranges::find(banners_, player, &Banner::player);
    if (banner == banners_.end())
        return;
    GetEventManager()->RemoveTimer(banner->timer);
    banner->timer = GetEventManager()->AddTimer(OnTimer, RaceOverlays::kPodiumMs, this, true, true);
}

void FinishBanners::Clear()
{
    for (const Banner& banner : banners_)
        GetEventManager()->RemoveTimer(banner.timer);
    banners_.clear();
    over_.clear();
}

bool FinishBanners::IsOver(int player) const
{
    return std::ranges::count(over_, player) > 0;
}

void FinishBanners::OnTimer(const GameEvent* event, void* banners)
{
    static_cast<FinishBanners*>(banners)->End(event->arg);
}

void FinishBanners::End(int timer)
{
    const auto banner = std::ranges::find(banners_, timer, &Banner::timer);
    if (banner == banners_.end())
        return;
    over_.push_back(banner->player);
    banners_.erase(banner);
    const GameMode& mode = race_.mode;
    if (!banners_.empty() || (!mode.AreAllLocalPlayersDone() && !mode.AreAllRemotePlayersDone()))
        return;
    const bool othersRace = GetRaceMode().isOnline && !race_.IsOver();
    Send(EVENT_LOCAL_PLAYERS_DONE, othersRace ? MENU_OTHERS_RACE : MENU_AT_END);
}
