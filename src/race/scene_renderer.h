#pragma once

#include "race/explosion_bloom.h"
#include "race/race_view.h"
#include "render/render_queue.h"
#include "render/water_plane.h"
#include "world/frame_interpolation.h"
#include "world/track_scene.h"

#include <array>
#include <functional>
#include <span>
#include <vector>

class CameraNode;
class Track;

// A viewport while it is being drawn.
struct SceneView
{
    int index = 0;
    CameraNode* camera = nullptr;
    RaceView part; // on the screen
    int timeMs = 0;
    RenderQueue queue;
};

// Points in a frame where other modules draw. They must leave the device's camera, projection and options as
// they found them.
enum class ViewStage
{
    SunVisibility, // into a texture, before the frame itself; may use the view's queue
    Sky,
    SkidMarks,
    Wires,
    Flares,
    Plants,
    Particles,
    LensFlare, // over the finished frame
    Count,
};

// Draws the track and everything on it: a race in one to four views, or the menu's scene.
//
// All views finish a stage before the next one begins.
class SceneRenderer
{
public:
    using Drawer = std::function<void(SceneView& view)>;

    SceneRenderer();
    void CreateViews(int count);
    // The track to draw. It must outlive the renderer.
    void CopyEnvironment(Track& track) { track_ = &track; }
    void SetDrawer(ViewStage stage, Drawer drawer) { drawers_[static_cast<int>(stage)] = std::move(drawer); }

    // A race, with as many views as were created.
    void RenderViews(std::span<const RaceView> views);
    // The menu: one camera and a few objects, without sky, water, trees and post-processing.
    void RenderSingleView(CameraNode& camera);

private:
    template <typename Draw> void ForEachView(Draw draw);
    template <typename Draw> void ForEachView(int bucket, Draw draw); // skips views with an empty bucket
    void DrawStage(ViewStage stage);
    void UseView(const SceneView& view);
    void Begin(std::span<const RaceView> views);
    void RenderShadowTextures();
    void SetupView(SceneView& view);
    void DrawScene(bool isRace);
    void DrawWater();

    Track* track_ = nullptr;
    std::vector<SceneView> views_;
    int currentView_ = -1; // whose camera and viewport are set on the device
    std::array<Drawer, static_cast<int>(ViewStage::Count)> drawers_;
    std::vector<VisibleObject> visible_; // in the view being set up
    ExplosionBloom explosionBloom_;
    WaterPlane water_;
    FrameInterpolation motion_;
};
