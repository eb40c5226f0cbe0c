#include "race/scene_renderer.h"

#include "app/settings.h"
#include "camera/camera_manager.h"
#include "race/race_session.h"
#include "render/track_objects.h"
#include "vehicle/player.h"
#include "world/ground_light.h"
#include "world/parallel_shadow.h"
#include "world/track.h"

#include <cmath>

namespace
{
// Two views lie above each other, and each is as wide as the screen.
float ViewAspect(size_t views)
{
    float width, height;
    GetRenderDevice()->GetAspect(width, height);
    return width / height * (views == 2 ? 2.0f : 1.0f);
}

void SetProjection(CameraNode& camera)
{
    constexpr float kUsualLens = 1.2820513f;
    const float angle = camera.fieldOfView * 0.5f;
    const float right = std::tan(angle) * camera.nearDistance, top = right / camera.aspect;
    // Through a longer lens, things count as nearer.
    camera.lodScale = std::atan(angle) * kUsualLens;
    camera.projection = {-right, right, -top, top, camera.nearDistance, camera.farDistance};
}

const GameCamera* CameraOfView(int view)
{
    CameraManager* cameras = GetCameraManager();
    return cameras && GetRaceSession() ? cameras->GetActiveCamera(view) : nullptr;
}

// Some of a car's cameras see as much at any speed.
bool IsSteady(int view)
{
    const GameCamera* camera = CameraOfView(view);
    const CameraRig* rig = camera ? camera->GetDefinition() : nullptr;
    return rig && !rig->speedZoom;
}

CarVisibility VisibilityOf(const Player& player, const GameCamera* camera)
{
    const CameraRig* rig = camera ? camera->GetDefinition() : nullptr;
    if (!rig || camera->player != &player || player.isDriverOut)
        return CAR_SHOWN;
    return player.controls.looksBack && !rig->speedZoom ? CAR_AROUND_CAMERA : rig->ownCar;
}

// Another view may show the same car from outside.
void ShowCars(int view)
{
    const RaceSession* race = GetRaceSession();
    const GameCamera* camera = CameraOfView(view);
    for (int i = 0; race && i < race->GetNumPlayers(); ++i)
    {
        const Player& player = *race->GetPlayer(i);
        if (player.car)
            player.car->SetVisibilityMode(VisibilityOf(player, camera));
    }
}

// Things that move stand in the light that reaches the ground below them.
void UpdateGroundLight(Renderable& object, const Track& track)
{
    if (object.kind != RENDERABLE_MESH && object.kind != RENDERABLE_TRACK_MESH)
        return;
    auto& node = static_cast<RegisteredNode&>(object);
    if (!node.groundLight)
        return;
    if (node.groundLight->isDirty && track.groundLightMap)
        SampleGroundLighting(*node.groundLight, track.collisionMesh, track.physicsSurfaces.data(),
                             *track.groundLightMap);
    node.drawParameter = node.groundLight->DrawWord();
}

void UseDepth(RenderDevice& device, bool on)
{
    device.SetRenderOption(RO_ZWRITE, on);
    device.SetRenderOption(RO_ZFUNC, on ? ZFUNC_LESS_EQUAL : ZFUNC_ALWAYS);
}

void UseWholeScreen(RenderDevice& device)
{
    device.SetViewport(0, 0, device.screenWidth, device.screenHeight);
}
} // namespace

SceneRenderer::SceneRenderer()
{
    SetDetailDistances(GetSettings().visual.trackDetail);
}

void SceneRenderer::CreateViews(int count)
{
    views_ = std::vector<SceneView>(count);
    for (int i = 0; i < count; ++i)
        views_[i].index = i;
}

void SceneRenderer::RenderViews(std::span<CameraNode* const> cameras, std::span<const float> zooms)
{
    RenderDevice& device = *GetRenderDevice();
    const float aspect = ViewAspect(views_.size());
    std::vector<float> lenses;
    for (size_t i = 0; i < views_.size(); ++i)
    {
        CameraNode& camera = *cameras[i];
        const float zoom = zooms.empty() || IsSteady(static_cast<int>(i)) ? 1.0f : zooms[i];
        lenses.push_back(camera.fieldOfView);
        camera.fieldOfView *= zoom;
        camera.aspect = ((zoom - 1.0f) * 0.5f + 1.0f) * aspect;
    }
    Begin(cameras);

    std::vector<BloomRecord> bloom(views_.size());
    explosionBloom_.Update(cameras, track_->bloom, bloom, views_[0].timeMs);
    track_->SetupFrameLighting(static_cast<int>(views_.size()), bloom);
    RenderShadowTextures();
    DrawScene();
    UseDepth(device, false);
    device.RunPostProcess();
    DrawStage(ViewStage::LensFlare);

    device.FlushSprites();
    device.SetWorldIdentity();
    for (size_t i = 0; i < views_.size(); ++i)
    {
        cameras[i]->fieldOfView = lenses[i];
        cameras[i]->aspect = aspect;
    }
    UseWholeScreen(device);
}

void SceneRenderer::RenderSingleView(CameraNode& camera)
{
    RenderDevice& device = *GetRenderDevice();
    camera.aspect = ViewAspect(1);
    CameraNode* const cameras[] = {&camera};
    Begin(cameras);
    track_->SetupFrameLighting(1, {});
    RenderShadowTextures();
    DrawScene();
    UseDepth(device, false);
    device.FlushSprites();
    UseWholeScreen(device);
}

void SceneRenderer::Begin(std::span<CameraNode* const> cameras)
{
    const int timeMs = static_cast<int>(std::lrint(GetRenderDevice()->sceneTime * 1000.0f));
    currentView_ = -1;
    for (SceneView& view : views_)
    {
        view.camera = cameras[view.index];
        view.timeMs = timeMs;
        SetProjection(*view.camera);
    }
}

void SceneRenderer::RenderShadowTextures()
{
    RenderDevice& device = *GetRenderDevice();
    device.PushRenderTarget();
    UseDepth(device, false);
    for (ParallelShadow* shadow : ParallelShadow::All())
        shadow->Render();
    if (const Drawer& drawer = drawers_[static_cast<int>(ViewStage::SunVisibility)])
        drawer(views_[0]);
    device.PopRenderTarget();
}

template <typename Draw> void SceneRenderer::ForEachView(Draw draw)
{
    for (SceneView& view : views_)
    {
        UseView(view);
        draw(view);
    }
}

template <typename Draw> void SceneRenderer::ForEachView(int bucket, Draw draw)
{
    for (SceneView& view : views_)
    {
        if (view.queue.Entries(bucket).empty())
            continue;
        UseView(view);
        draw(view.queue);
    }
}

void SceneRenderer::UseView(const SceneView& view)
{
    if (view.index == currentView_)
        return;
    currentView_ = view.index;
    RenderDevice& device = *GetRenderDevice();
    if (const RaceSession* race = GetRaceSession())
    {
        const RaceViewport& part = race->Viewports()[view.index];
        device.SetViewport(part.x, part.y, part.width, part.height);
    }
    else
        UseWholeScreen(device);
    device.SetCamera(view.camera->world);
    device.SetProjection(view.camera->projection);
}

void SceneRenderer::DrawStage(ViewStage stage)
{
    if (const Drawer& drawer = drawers_[static_cast<int>(stage)])
        ForEachView(drawer);
}

// Finds what the view sees, and fills its queue.
void SceneRenderer::SetupView(SceneView& view)
{
    ShowCars(view.index);
    const float pixelScale =
        GetRenderDevice()->screenHeight * 0.5f / std::tan(view.camera->fieldOfView * 0.5f);
    visible_.clear();
    track_->scene.CullForView(visible_, *view.camera, pixelScale);
    view.queue.Clear();
    for (const VisibleObject& visible : visible_)
    {
        UpdateGroundLight(*visible.object, *track_);
        visible.object->Submit(*view.camera, visible.planeMask, view.queue);
    }
    for (ParallelShadow* shadow : ParallelShadow::All())
        shadow->Submit(*view.camera, view.queue);
}

// The order of a frame: the ground, cars and things, what lies flat on the ground, and then all
// that is blended.
void SceneRenderer::DrawScene()
{
    RenderDevice& device = *GetRenderDevice();
    const auto draw = [&](int bucket, void (RenderQueue::*flush)(int) = &RenderQueue::FlushSorted)
    { ForEachView(bucket, [&](RenderQueue& queue) { (queue.*flush)(bucket); }); };
    const auto drawTrees =
        [&](int bucket, void (RenderQueue::*flush)(int, Material&), Material* TreeMaterials::*part)
    {
        for (int lodClass : {1, 0})
            if (Material* material = track_->geometry.treeMaterials[lodClass].*part)
                ForEachView(bucket + lodClass,
                            [&](RenderQueue& queue) { (queue.*flush)(bucket + lodClass, *material); });
    };

    UseWholeScreen(device);
    device.Clear(0, 1.0f, CLEAR_DEPTH);
    UseDepth(device, true);
    constexpr int kAllSides = 1, kFrontsAlone = 3;
    device.SetRenderOption(RO_CULL, kFrontsAlone);
    device.SetWorldIdentity();
    DrawStage(ViewStage::Sky);
    ForEachView([&](SceneView& view) { SetupView(view); });

    draw(BUCKET_GROUND);
    draw(BUCKET_SCENERY);
    if (Material* base = track_->geometry.treeMaterials[0].base)
        ForEachView(BUCKET_TREE_BASES,
                    [&](RenderQueue& queue) { queue.FlushWithMaterial(BUCKET_TREE_BASES, *base); });
    DrawStage(ViewStage::CarMaterials);
    draw(BUCKET_CARS);
    draw(BUCKET_OBJECTS);
    draw(BUCKET_SKINNED, &RenderQueue::FlushNodeConstant);
    DrawStage(ViewStage::SkidMarks);
    device.SetWorldIdentity();
    draw(BUCKET_SHADOWS);
    draw(BUCKET_BLENDED_ON_GROUND, &RenderQueue::FlushBackToFront);
    draw(BUCKET_ON_GROUND);
    draw(BUCKET_CUTOUTS_ON_GROUND, &RenderQueue::FlushTwoPass);
    drawTrees(BUCKET_TREE_BILLBOARDS, &RenderQueue::FlushFarBillboards, &TreeMaterials::billboard);
    drawTrees(BUCKET_TREE_SURFACES, &RenderQueue::FlushTintedTwoPass, &TreeMaterials::nearSurface);
    drawTrees(BUCKET_TREE_ELEMENTS, &RenderQueue::FlushSpriteElements, &TreeMaterials::elements);
    draw(BUCKET_CUTOUTS, alphaBlend ? &RenderQueue::FlushTwoPass : &RenderQueue::FlushSortedCutout);
    DrawWater();
    DrawStage(ViewStage::Wires);
    draw(BUCKET_BLENDED, &RenderQueue::FlushBackToFront);
    DrawStage(ViewStage::Flares);
    DrawStage(ViewStage::Plants);
    DrawStage(ViewStage::CarMaterials);
    draw(BUCKET_CAR_GLASS);
    DrawStage(ViewStage::Particles);
    draw(BUCKET_LAST);
    device.FlushImmediate();
    device.SetRenderOption(RO_CULL, kAllSides);
}

void SceneRenderer::DrawWater()
{
    if (!track_->hasWater || !track_->waterMaterial)
        return;
    ForEachView([&](SceneView& view) { water_.Draw(*view.camera, *track_->waterMaterial); });
    const RaceSession* race = GetRaceSession();
    if (!race)
        return;
    ForEachView(
        [&](SceneView& view)
        {
            for (int i = 0; i < race->GetNumPlayers(); ++i)
                if (Car* car = race->GetPlayer(i)->car.get(); car && car->driver.isOut)
                    water_.DrawRagdollReflection(*view.camera, car->driver.Body(SEGMENT_HEAD).Position(),
                                                 car->driver.shadowTexture);
        });
}
