#pragma once

#include "app/race_status.h"
#include "camera/camera_manager.h"
#include "core/use_counted.h"
#include "hud/in_game_menu.h"
#include "race/race_session.h"
#include "render/sprite_sheet.h"

#include <cstdint>
#include <memory>

class GameMode;
class RaceEntry;
struct GameEvent;

// All that one event has, from its loading until it is left. Each member may know those above it,
// and the destructor is the way out. There are no cars yet: it shows the stage for a while, and the
// event counts as aborted.
class RaceState
{
public:
    // Loads behind the loading screen. A level without a stage has nothing to show.
    explicit RaceState(RaceEntry& entry);
    ~RaceState();

    void Update(uint32_t gameStepMs);
    void Render(uint32_t gameStepMs);

    RaceStatus status;

private:
    RaceStatusOwner statusOwner_{status};
    Uses<AcquireSpriteSheetRegistry, ReleaseSpriteSheetRegistry> sheets_;

public:
    std::unique_ptr<GameMode> mode;
    RaceSession session;

private:
    struct Stage;

    static int OnEvent(const GameEvent* event, void* state);
    static int OnPlayerEvent(const GameEvent* event, void* state);

    Uses<AcquireCameraManager, ReleaseCameraManager> cameras_;
    std::unique_ptr<Stage> stage_;
    bool leaving_ = false;

public:
    InGameMenu menu;
};
