#pragma once

#include "physics/collision_mesh.h"
#include "render/image.h"
#include "world/track_scene.h"

#include <array>
#include <optional>
#include <span>

class PhysicsWorld;
struct Material;

// What is bright in a view glows; an explosion changes it for a moment.
struct BloomRecord
{
    Vector4 colour;
    float tolerance = 0.0f; // how bright it must be
    float scale = 0.0f;     // how much of it is taken
    float intensity = 1.0f; // of the glow on the screen
    bool ofColours = true;
};

// What trees of one size are drawn with.
struct TreeMaterials
{
    Material* base = nullptr; // of large trees, for all
    Material* nearSurface = nullptr;
    Material* elements = nullptr;
    Material* billboard = nullptr;
};

// The world of an event, without its cars.
class Track
{
public:
    // Hands the light to the device, and how much each view glows; all alike without records.
    void SetupFrameLighting(int views, std::span<const BloomRecord> bloom) const;

    TrackScene scene;
    PhysicsWorld* physicsWorld = nullptr; // the race's
    CollisionMesh collisionMesh;
    std::array<PhysicsSurface, kSurfaceCount> physicsSurfaces{};
    std::optional<Image> groundLightMap;
    TreeMaterials treeMaterials[2]; // for large trees and small ones
    bool hasWater = false;          // at height 0
    Material* waterMaterial = nullptr;

    Vector4 sunColor, ambientColor, specularColor;
    Vector3 sunPosition{0, 1, 0};
    float sunIntensity = 1.0f, ambientIntensity = 0.0f, specularIntensity = 0.0f;
    float maxOverBrighting = 1.0f; // lit surfaces may be so much brighter than their pictures
    // The sky's light for each channel, as spherical harmonics (1, y, z, x).
    Vector4 ambientRed{0.4694f, 0.365355f, 0.055126f, -0.183106f};
    Vector4 ambientGreen{0.608218f, 0.48664f, 0.057601f, -0.178375f};
    Vector4 ambientBlue{0.809456f, 0.691124f, 0.057868f, -0.157115f};

    BloomRecord bloom;
    // The colour filter: what is added and what is taken away, and how much of it.
    Vector4 globalColorAdd, globalColorSub;
    float globalAddIntensity = 0.0f, globalSubIntensity = 0.0f;
    float luminanceFilterAddIntensity = 0.0f, luminanceFilterSubIntensity = 0.0f;
};

// The track of the running event or of the menu, or null.
Track* GetCurrentTrack();
void SetCurrentTrack(Track* track);
