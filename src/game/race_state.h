#pragma once

#include "app/race_status.h"
#include "camera/camera_manager.h"
#include "core/use_counted.h"
#include "hud/in_game_menu.h"
#include "race/race_event.h"
#include "race/race_flow.h"
#include "race/race_session.h"
#include "race/race_sounds.h"
#include "race/scene_effects.h"
#include "race/scene_renderer.h"
#include "render/sprite_sheet.h"

#include <cstdint>
#include <memory>
#include <optional>

class GameMode;
class OverlayList;
class RaceDisplays;
struct GameEvent;

// All that one event has, from its loading until it is left. Each member may know those above it,
// and the destructor is the way out.
class RaceState
{
public:
    // Loads behind the loading screen. The menu adds itself to the overlays.
    RaceState(const RaceEvent& event, PostRace& results, OverlayList& overlays);
    ~RaceState();

    void Update(uint32_t gameStepMs);
    void Render(uint32_t gameStepMs);

    const RaceEvent event;
    RaceStatus status;
    RaceFlow course{status};
    bool resultsTaken = false; // they count once, however often the player leaves

private:
    // Where the device keeps each finished picture, so that it can glow and blur. The screens beside a track
    // show it as well, so it is there before the track.
    struct FinishedPicture
    {
        FinishedPicture();
        ~FinishedPicture();
    };

    RaceStatusOwner statusOwner_{status};
    Uses<AcquireSpriteSheetRegistry, ReleaseSpriteSheetRegistry> sheets_;
    FinishedPicture finishedPicture_;

public:
    std::unique_ptr<GameMode> mode;

private:
    std::optional<RaceSounds> sounds_; // with a stage

public:
    RaceSession session;

private:
    static int OnEvent(const GameEvent* event, void* state);
    static int OnPlayerEvent(const GameEvent* event, void* state);

    void AddPlayers();
    void Load();
    static void LoadTextures();
    void ShowReplay(bool isReplay);
    void UpdateSpeedEffects(int frameMs);
    void LockControls();
    void CheckCameraKeys();
    void AimViews();
    void DrawPicture();
    float ZoomOf(const Player& player) const;

    Uses<AcquireCameraManager, ReleaseCameraManager> cameras_;
    std::optional<SceneRenderer> renderer_; // of a loaded stage
    std::optional<SceneEffects> effects_;
    bool showsReplay_ = false;

public:
    InGameMenu menu;

private:
    std::unique_ptr<RaceDisplays> displays_; // once there is a track
};
