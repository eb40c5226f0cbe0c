#pragma once

#include "app/event_manager.h"
#include "race/game_mode.h"

// Everybody is over the line: the first player at this place, the others in their order. In a
// derby who lasts longest wins. The results are there when it returns.
inline void FinishAt(GameMode& mode, int place, bool isDerby = false)
{
    EventManager& events = *GetEventManager();
    events.SendEvent({.id = EVENT_COUNTDOWN_SET});
    const int count = static_cast<int>(mode.Scores().size());
    for (int reached = 1, other = 2; reached <= count; ++reached)
    {
        const int time = 60'000 + 1000 * (isDerby ? count - reached : reached);
        const int player = reached == place ? 1 : other++;
        events.SendEvent({.id = EVENT_PLAYER_FINISHED, .arg = player, .time = time});
    }
    mode.Update(70'000);
}
