#pragma once

#include "app/event_manager.h"
#include "race/stunt_mode.h"

// Everybody crosses the line: the first player in this place, the others in order. In a derby, whoever lasts
// longest wins. The results are ready on return.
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

// A stunt ends before anybody has thrown.
inline void ShareFirstPlace(GameMode& stunt)
{
    GetEventManager()->SendEvent({.id = EVENT_COUNTDOWN_SET});
    for (const auto& score : stunt.Scores())
        static_cast<StuntPlayerScore&>(*score).isFinished = true;
    stunt.Finish(false);
}
