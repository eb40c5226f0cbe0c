#pragma once

#include "app/event_manager.h"

// How the game flow handles each event.
struct GameFlowEvents
{
    static constexpr uint32_t kCategories = EVENTTYPE_GAMEFLOW | EVENTTYPE_RACE | EVENTTYPE_MENU |
                                            EVENTTYPE_MISC | EVENTTYPE_SOUND | EVENTTYPE_PLAYER |
                                            EVENTTYPE_SAVEFLOW;

    static void OnEvent(const GameEvent* event, void* gameFlow);
};
