#pragma once

#include "race/explosion_bloom.h"
#include "race/race_view.h"
#include "render/render_queue.h"
#include "render/water_plane.h"
#include "world/picture_motion.h"
#include "world/track_scene.h"

#include <array>
#include <functional>
#include <span>
#include <vector>

class CameraNode;
class Track;

// One part of the screen while it is drawn.
struct SceneView
{
    int index = 0;
    CameraNode* camera = nullptr;
    RaceView part; // of the screen
    int timeMs = 0;
    RenderQueue queue;
};

// Where in the order of a frame other parts of the game draw for themselves. They leave the
// device's camera, projection and options as they found them.
enum class ViewStage
{
    SunVisibility, // into a texture, before any picture; it may use the view's queue
    Sky,
    SkidMarks,
    Wires,
    Flares,
    Plants,
    Particles,
    LensFlare, // on the finished picture
    Count,
};

// Draws the track and all that is on it: a race's in one to four views, or the menu's.
//
// A frame goes stage by stage, each for all views before the next begins.
class SceneRenderer
{
public:
    using Drawer = std::function<void(SceneView& view)>;

    SceneRenderer();
    void CreateViews(int count);
    // Which track is drawn. It must outlive the renderer.
    void CopyEnvironment(Track& track) { track_ = &track; }
    void SetDrawer(ViewStage stage, Drawer drawer) { drawers_[static_cast<int>(stage)] = std::move(drawer); }

    // The race, as many views as were created.
    void RenderViews(std::span<const RaceView> views);
    // The menu: one camera and a few things, without sky, water, trees and effects on the finished
    // picture.
    void RenderSingleView(CameraNode& camera);

private:
    template <typename Draw> void ForEachView(Draw draw);
    template <typename Draw> void ForEachView(int bucket, Draw draw); // those that have something in it
    void DrawStage(ViewStage stage);
    void UseView(const SceneView& view);
    void Begin(std::span<const RaceView> views);
    void RenderShadowTextures();
    void SetupView(SceneView& view);
    void DrawScene(bool isRace);
    void DrawWater();

    Track* track_ = nullptr;
    std::vector<SceneView> views_;
    int currentView_ = -1; // whose camera and viewport the device has
    std::array<Drawer, static_cast<int>(ViewStage::Count)> drawers_;
    std::vector<VisibleObject> visible_; // of the view that is set up
    ExplosionBloom explosionBloom_;
    WaterPlane water_;
    PictureMotion motion_;
};
