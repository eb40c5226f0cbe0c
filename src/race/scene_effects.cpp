#include "race/scene_effects.h"

#include "race/scene_renderer.h"
#include "world/car_light_flares.h"
#include "world/dynamic_object_set.h"
#include "world/particle_manager.h"
#include "world/skid_mark.h"
#include "world/track.h"

void DrawEffects(SceneRenderer& renderer, Track& track, int views)
{
    Material& particles = track.particleMaterial;
    particles.blendMode = BLEND_ALPHA;
    particles.alphaReference = 0;
    particles.flags = MATERIAL_NO_DEPTH_WRITE;
    particles.colour2 = {};
    particles.UseShader(SHADER_PARTICLES);
    ParticleManager::SetMaterial(&particles);
    ParticleManager::SetGlobalColor(track.particleColor);
    ParticleManager::SetViewCount(views);

    renderer.SetDrawer(ViewStage::SkidMarks,
                       [&track](SceneView& view) { SkidMark::DrawAll(track.skidMaterial, *view.camera); });
    renderer.SetDrawer(ViewStage::Wires,
                       [&track](SceneView& view)
                       {
                           if (track.dynamicObjects)
                               Wire::DrawAll(track.dynamicObjects->Wires(), track.wireMaterial, *view.camera);
                       });
    renderer.SetDrawer(ViewStage::Flares, [](SceneView& view) { CarLightFlares::Draw(*view.camera); });
    renderer.SetDrawer(ViewStage::Particles,
                       [](SceneView& view) { ParticleManager::DrawView(view.index, *view.camera); });
}
