#pragma once

#include "physics/collision_mesh.h"
#include "render/image.h"
#include "render/material.h"
#include "world/effect_map.h"
#include "world/plant_database.h"
#include "world/track_geometry.h"
#include "world/track_look.h"
#include "world/track_scene.h"
#include "world/track_surface.h"

#include <array>
#include <deque>
#include <memory>
#include <optional>
#include <string>

class DynamicObjectSet;
class PhysicsWorld;

// The world of an event, without its cars.
class Track : public TrackLook
{
public:
    // Becomes the current track.
    explicit Track(TrackPaths paths = {});
    virtual ~Track();

    // The light, the sky and all that the database and scripts say.
    // `share` is what this adds to the progress, which may be null.
    void LoadSettings(const StageTable& table, int weather, LoadingProgress* progress, float share,
                      bool hasSunFlare = false);
    // What stands on the stage.
    void LoadStageData(LoadingProgress* progress, float share);
    // Its grass and flowers.
    void LoadPlants();
    // From now on that world's bodies meet this ground.
    void SetPhysicsWorld(PhysicsWorld& world);

    TrackScene scene;
    PhysicsWorld* physicsWorld = nullptr; // the race's
    CollisionMesh collisionMesh;
    std::array<PhysicsSurface, kSurfaceCount> physicsSurfaces{};
    std::array<TrackSurface, kSurfaceCount> surfaces{}; // the same ones, as the game knows them
    std::optional<Image> groundLightMap;
    EffectMap effectMap;
    PlantDatabase plantDatabase;
    TrackGeometry geometry;
    std::unique_ptr<DynamicObjectSet> dynamicObjects; // props, wires, smoke; none in the menu
    bool hasWater = false;                            // at height 0
    Material waterMaterial;
    Material skidMaterial, particleMaterial, wireMaterial;

    float maxVisibility = 1000.0f; // how far cameras see, in metres
    int defaultEAX = 0;            // the sound of the place, of 26 kinds

private:
    void MakeMaterials();
    Material* MakeMaterial(const MaterialDescription& description);
    void UseReflection(Material& material) const;

    std::deque<Material> materials_; // of the geometry
};

// The newest track, of the running event or of the menu; or null.
Track* GetCurrentTrack();
