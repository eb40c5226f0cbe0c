#pragma once

#include "render/resources.h"
#include "world/sky.h"
#include "world/track_paths.h"
#include "world/water_colour.h"
#include "world/weather.h"

#include <array>
#include <memory>
#include <optional>
#include <span>
#include <string>

class CameraNode;
class LoadingProgress;
class SunFlare;

// How a stage's light falls, and what lies behind everything: enough to show a car, without any ground.
class TrackLook
{
public:
    explicit TrackLook(TrackPaths paths);
    ~TrackLook();
    TrackLook(const TrackLook&) = delete;
    TrackLook& operator=(const TrackLook&) = delete;

    // `share` is what this adds to the progress, which may be null.
    void LoadLook(const StageTable& table, int weather, LoadingProgress* progress, float share,
                  bool hasSunFlare = false);

    // Hands the light to the device, and how much each view glows; all alike without records.
    void SetupFrameLighting(int views, std::span<const BloomRecord> bloom) const;
    // What lies behind everything, with the sun's glow.
    void DrawSky(const CameraNode& camera);

    const std::string gfxSetPath, trackPath, stagePath;
    int weatherIndex = 0;
    Weather weather;
    Matrix4 sunBasis; // right, up and the way that the light goes
    // The sky's light for each channel, as spherical harmonics (1, y, z, x).
    Vector4 ambientRed{0.4694f, 0.365355f, 0.055126f, -0.183106f};
    Vector4 ambientGreen{0.608218f, 0.48664f, 0.057601f, -0.178375f};
    Vector4 ambientBlue{0.809456f, 0.691124f, 0.057868f, -0.157115f};

    Sky sky;
    std::unique_ptr<SunFlare> sunFlare;
    WaterColours waterColours;
    // The sky around the track as things mirror it: its colours with the sun in the alpha, how much
    // sunlight comes from each direction, and what water looks like from there.
    std::array<TextureRef, 3> cubeMaps;

private:
    void LoadAmbientLight();
    void LoadWaterColours();
    void BuildCubeMaps(const std::string& reflection, LoadingProgress* progress);

    std::optional<MappedTable> sharedWeather_;
};

// For a light that shines from there to the origin: what is to its right, above it, and its way.
Matrix4 LightBasis(const Vector3& sunPosition);
