#include "game/race_state.h"

#include "app/event_ids.h"
#include "app/event_manager.h"
#include "core/mersenne_twister.h"
#include "frontend/loading_screen.h"
#include "race/race_session.h"
#include "race/scene_renderer.h"
#include "render/camera_node.h"
#include "render/render_device.h"
#include "render/texture_manager.h"
#include "script/script_host.h"
#include "world/race_track.h"

#include <array>

// What is seen of the race: the track from its first place on the grid.
struct RaceState::Stage
{
    Stage(const TrackPaths& paths, const RaceSession& session)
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
        renderer.CreateViews(static_cast<int>(session.Viewports().size()));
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

RaceState::RaceState(RaceSession& session, const TrackPaths& paths) : session_(session)
{
    // Every race, and every replay of it, draws the same numbers.
    SharedRandom().Seed(0);
    GetEventManager()->AddListener(OnEvent, EVENTTYPE_RACE, this);

    GetScriptHost()->Close();
    if (!paths.stagePath.empty())
        stage_ = std::make_unique<Stage>(paths, session);
    ReleaseLoadingScreen();
}

RaceState::~RaceState()
{
    GetEventManager()->RemoveListener(OnEvent);
    if (!stage_)
        return;
    // The track's materials name its pictures, so those go last.
    stage_.reset();
    GetTextureManager()->ReleaseGroup(TEXTURES_TRACK);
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
    session_.raceClock += static_cast<int32_t>(gameStepMs);
    GetEventManager()->currentRaceTime = session_.raceClock;
    if (stage_ && session_.raceClock < kShownUntil)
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
    const int views = static_cast<int>(session_.Viewports().size());
    std::array<CameraNode*, 4> cameras;
    for (int i = 0; i < views; ++i)
        cameras[i] = &stage_->cameras[i];
    stage_->renderer.RenderViews({cameras.data(), static_cast<size_t>(views)});
}
