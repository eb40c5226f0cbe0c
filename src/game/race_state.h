#pragma once

#include "hud/in_game_menu.h"

#include <cstdint>

struct GameEvent;
class RaceSession;

// Runs one event between the game flow's two states. Tracks and cars are not there
// yet: it comes back at once, and the event counts as aborted.
class RaceState
{
public:
    explicit RaceState(RaceSession& session);
    ~RaceState();

    void Update(uint32_t gameStepMs);
    void Render(uint32_t gameStepMs);

    InGameMenu menu;

private:
    static int OnEvent(const GameEvent* event, void* state);

    RaceSession& session_;
    bool leaving_ = false;
};
