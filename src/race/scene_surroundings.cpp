#include "race/scene_surroundings.h"

#include "race/scene_renderer.h"
#include "world/plant_renderer.h"
#include "world/sun_flare.h"
#include "world/track.h"

#include <memory>

void AddSurroundings(SceneRenderer& renderer, Track& track)
{
    renderer.SetDrawer(ViewStage::Sky, [&track](SceneView& view) { track.DrawSky(*view.camera); });
    if (track.sunFlare)
    {
        renderer.SetDrawer(ViewStage::SunVisibility,
                           [&track](SceneView& view) {
                               track.sunFlare->UpdateVisibility(view.index, *view.camera, track, view.queue);
                           });
        renderer.SetDrawer(ViewStage::LensFlare, [&track](SceneView& view)
                           { track.sunFlare->DrawLensFlare(view.index, *view.camera); });
    }
    const auto plants = std::make_shared<PlantRenderer>();
    plants->SetDatabase(track.plantDatabase);
    renderer.SetDrawer(ViewStage::Plants, [&track, plants](SceneView& view)
                       { plants->Draw(*view.camera, track.scene, view.timeMs); });
}
