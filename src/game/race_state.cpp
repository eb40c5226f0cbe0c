#include "game/race_state.h"

#include "app/event_ids.h"
#include "app/event_manager.h"
#include "audio/sound_system.h"
#include "core/mersenne_twister.h"
#include "frontend/loading_screen.h"
#include "game/levels.h"
#include "game/race_entry.h"
#include "race/game_mode.h"
#include "race/scene_renderer.h"
#include "render/camera_node.h"
#include "render/render_device.h"
#include "render/texture_manager.h"
#include "script/script_host.h"
#include "vehicle/player.h"
#include "world/race_track.h"

#include <algorithm>
#include <array>

// What is seen of the race: the track from its first place on the grid.
struct RaceState::Stage
{
    Stage(const TrackPaths& paths, RaceSession& session)
        : track(paths, session.parameters.weather, GetLoadingScreen())
    {
        TextureManager& textures = *GetTextureManager();
        for (int i = 0; i < textures.GetCount(TEXTURES_TRACK); ++i)
        {
            textures.LoadNextPending(TEXTURES_TRACK);
            GetLoadingScreen()->Advance();
        }
        track.LoadStartPoints();
        track.LoadSplitPoints();
        renderer.CreateViews(static_cast<int>(session.Views().size()));
        renderer.CopyEnvironment(track);
        renderer.SetDrawer(ViewStage::Sky, [this](SceneView& view) { track.DrawSky(*view.camera); });

        constexpr float kEyeHeight = 1.5f;
        const StartPoint& start = track.startPoints.front();
        for (CameraNode& camera : cameras)
        {
            camera.world = start.orientation;
            camera.world.SetTranslation(start.position + start.orientation.Row(1) * kEyeHeight);
            camera.nearDistance = 0.2f;
            camera.farDistance = track.maxVisibility;
        }
    }

    RaceTrack track;
    SceneRenderer renderer;
    std::array<CameraNode, 4> cameras;
};

namespace
{
RaceStatus StatusOf(const RaceEntry& entry)
{
    RaceStatus status;
    status.mode = entry.records.preRace.mode;
    status.rules = entry.level.rules;
    status.derbyType = entry.level.derbyType;
    status.stuntType = entry.level.stuntType;
    return status;
}

RaceSession::Parameters SessionOf(const RaceEntry& entry)
{
    const PreRace& race = entry.records.preRace;
    return {race.level, 1, race.weather, entry.CountParticipants(), entry.level.rules == GR_STUNT};
}
} // namespace

RaceState::RaceState(RaceEntry& entry)
    : status(StatusOf(entry)), mode(GameMode::Create(entry.records)), session(SessionOf(entry), status)
{
    AcquireLoadingScreen();
    GetLoadingScreen()->Start(SoundSystem::Update);

    const int local = entry.CountPlayersOfType(PLAYERTYPE_LOCAL);
    const bool isParty = status.mode == GM_PARTY; // they take turns on one screen
    const int views = status.mode == GM_SPLITSCREEN ? std::clamp(local, 1, 4) : 1;
    session.SetViewportLayout(views, GetRenderDevice()->screenWidth, GetRenderDevice()->screenHeight);
    for (std::unique_ptr<Player>& player : entry.CreatePlayers())
    {
        const bool hasView = player->GetType() == PLAYERTYPE_LOCAL && !isParty;
        session.AddPlayer(std::move(player), hasView);
    }
    GetCameraManager()->CreatePlayerCameras(isParty ? 1 : local);
    mode->CreateScores(session.parameters.numPlayers, entry.records.preRace.laps);

    // Every race, and every replay of it, draws the same numbers.
    SharedRandom().Seed(entry.seed);
    GetEventManager()->AddListener(OnPlayerEvent, EVENTTYPE_PLAYER, this);
    GetEventManager()->AddListener(OnEvent, EVENTTYPE_RACE, this);

    GetScriptHost()->Close();
    const LevelSettings& level = entry.level;
    if (!level.stagePath.empty())
        stage_ =
            std::make_unique<Stage>(TrackPaths{level.gfxSetPath, level.trackPath, level.stagePath}, session);
    ReleaseLoadingScreen();
}

RaceState::~RaceState()
{
    GetEventManager()->RemoveListener(OnEvent);
    GetEventManager()->RemoveListener(OnPlayerEvent);
    if (!stage_)
        return;
    // The track's materials name its pictures, so those go last.
    stage_.reset();
    GetTextureManager()->ReleaseGroup(TEXTURES_TRACK);
}

int RaceState::OnPlayerEvent(const GameEvent* event, void* state)
{
    for (const auto& player : static_cast<RaceState*>(state)->session.Players())
        if (player->index == event->arg)
            player->OnEvent(*event);
    return 0;
}

int RaceState::OnEvent(const GameEvent* event, void*)
{
    if (event->id == EVENT_RACE_CLOSE)
        GetEventManager()->PostEvent({.id = EVENT_RACE_CLOSED});
    return 0;
}

void RaceState::Update(uint32_t gameStepMs)
{
    constexpr int32_t kShownUntil = 3000; // the countdown, and as long again
    status.clock += static_cast<int32_t>(gameStepMs);
    GetEventManager()->currentRaceTime = status.clock;
    if (stage_ && status.clock < kShownUntil)
        return;
    if (!leaving_)
        GetEventManager()->PostEvent({.id = EVENT_RACE_LEAVE});
    leaving_ = true;
}

void RaceState::Render(uint32_t)
{
    if (!stage_)
        return;
    // Between the end of the land and the painted hills.
    constexpr uint32_t kHaze = 0xFF566B5C;
    GetRenderDevice()->Clear(kHaze, 1.0f, CLEAR_COLOUR);
    for (RaceView& view : session.Views())
        view.camera = &stage_->cameras[&view - session.Views().data()];
    stage_->renderer.RenderViews(session.Views());
}
