#pragma once

#include "hud/in_game_menu.h"

#include <cstdint>
#include <memory>

struct GameEvent;
class RaceSession;
struct TrackPaths;

// Runs one event between the game flow's two states. There are no cars yet: it shows the stage for a
// while, and the event counts as aborted.
class RaceState
{
public:
    // Loads behind the loading screen. A level without a stage has nothing to show.
    RaceState(RaceSession& session, const TrackPaths& paths);
    ~RaceState();

    void Update(uint32_t gameStepMs);
    void Render(uint32_t gameStepMs);

    InGameMenu menu;

private:
    struct Stage;

    static int OnEvent(const GameEvent* event, void* state);

    RaceSession& session_;
    std::unique_ptr<Stage> stage_;
    bool leaving_ = false;
};
