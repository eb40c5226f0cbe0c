#pragma once

#include "core/mapped_property.h"
#include "physics/collision_mesh.h"
#include "render/image.h"
#include "render/material.h"
#include "render/resources.h"
#include "world/effect_map.h"
#include "world/plant_database.h"
#include "world/sky.h"
#include "world/sun_flare.h"
#include "world/track_geometry.h"
#include "world/track_scene.h"
#include "world/track_surface.h"
#include "world/water_colour.h"

#include <array>
#include <deque>
#include <memory>
#include <optional>
#include <span>
#include <string>

class CameraNode;
class DynamicObjectSet;
class LoadingScreen;
class PhysicsWorld;

// What is bright in a view glows; an explosion changes it for a moment.
struct BloomRecord
{
    Vector4 colour;
    float tolerance = 0.0f; // how bright it must be
    float scale = 0.0f;     // how much of it is taken
    float intensity = 1.0f; // of the glow on the screen
    Bool32 ofColours = true;
};

// Where the files of a level lie: what all tracks of a landscape share, the track, and one of its
// stages. Each ends with a slash.
struct TrackPaths
{
    std::string gfxSetPath;
    std::string trackPath;
    std::string stagePath;
};

// A stage's tables in the database: Data.Track.Forest.Forest1.A.
struct StageTable
{
    std::string landscape, track, stage;

    // From a stage's path: "data/Tracks/Forest/Forest1/A/".
    static StageTable FromPath(const std::string& stagePath);
};

// The world of an event, without its cars.
class Track
{
public:
    // Becomes the current track.
    explicit Track(TrackPaths paths = {});
    virtual ~Track();
    Track(const Track&) = delete;
    Track& operator=(const Track&) = delete;

    // The light, the sky and all that the database and scripts say. It is enough for the menu.
    // `share` is what this adds to the loading screen, which may be null.
    void LoadSettings(const StageTable& table, int weather, LoadingScreen* screen, float share,
                      bool hasSunFlare = false);
    // What stands on the stage.
    void LoadStageData(LoadingScreen* screen, float share);
    // Its grass and flowers.
    void LoadPlants();

    // Hands the light to the device, and how much each view glows; all alike without records.
    void SetupFrameLighting(int views, std::span<const BloomRecord> bloom) const;
    // What lies behind everything, with the sun's glow.
    void DrawSky(const CameraNode& camera);

    const std::string gfxSetPath, trackPath, stagePath;
    int weatherIndex = 0;

    TrackScene scene;
    PhysicsWorld* physicsWorld = nullptr; // the race's
    CollisionMesh collisionMesh;
    std::array<PhysicsSurface, kSurfaceCount> physicsSurfaces{};
    std::array<TrackSurface, kSurfaceCount> surfaces{}; // the same ones, as the game knows them
    std::optional<Image> groundLightMap;
    EffectMap effectMap;
    PlantDatabase plantDatabase;
    Sky sky;
    std::optional<SunFlare> sunFlare;
    // The sky around the track as things mirror it: its colours with the sun in the alpha, how much
    // sunlight comes from each direction, and what water looks like from there.
    std::array<TextureRef, 3> cubeMaps;
    TrackGeometry geometry;
    std::unique_ptr<DynamicObjectSet> dynamicObjects; // props, wires, smoke; none in the menu
    bool hasWater = false;                            // at height 0
    Material waterMaterial;
    WaterColours waterColours;
    Material skidMaterial, particleMaterial, wireMaterial;

    float maxVisibility = 1000.0f; // how far cameras see, in metres
    int defaultEAX = 0;            // the sound of the place, of 26 kinds

    Vector4 sunColor, ambientColor, specularColor;
    Vector4 skidmarkColor, particleColor;
    Vector3 sunPosition{0, 1, 0};
    Vector3 flarePosition{0, 1, 0};
    Matrix4 sunBasis; // right, up and the way that the light goes
    float sunIntensity = 1.0f, ambientIntensity = 0.0f, specularIntensity = 0.0f;
    float maxOverBrighting = 1.0f; // lit surfaces may be so much brighter than their pictures
    // The sky's light for each channel, as spherical harmonics (1, y, z, x).
    Vector4 ambientRed{0.4694f, 0.365355f, 0.055126f, -0.183106f};
    Vector4 ambientGreen{0.608218f, 0.48664f, 0.057601f, -0.178375f};
    Vector4 ambientBlue{0.809456f, 0.691124f, 0.057868f, -0.157115f};
    float skyDomeOffset = 0.0f, horizonOffset = 0.0f; // turn the sky and the hills, in degrees

    BloomRecord bloom;
    // The colour filter: what is added and what is taken away, and how much of it.
    Vector4 globalColorAdd, globalColorSub;
    float globalAddIntensity = 0.0f, globalSubIntensity = 0.0f;
    float luminanceFilterAddIntensity = 0.0f, luminanceFilterSubIntensity = 0.0f;

private:
    void ShareSettings(const std::string& table);
    void LoadAmbientLight();
    void LoadWaterColours();
    void BuildCubeMaps(const std::string& reflection, LoadingScreen* screen);
    void MakeMaterials();
    Material* MakeMaterial(const MaterialDescription& description);
    void UseReflection(Material& material) const;

    std::optional<MappedTable> settingsTable_;
    std::deque<Material> materials_; // of the geometry
};

// The newest track, of the running event or of the menu; or null.
Track* GetCurrentTrack();

// For a light that shines from there to the origin: what is to its right, above it, and its way.
Matrix4 LightBasis(const Vector3& sunPosition);
