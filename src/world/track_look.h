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

// The light and the background of a stage: enough to show a car, without any ground.
class TrackLook
{
public:
    explicit TrackLook(TrackPaths paths);
    ~TrackLook();
    TrackLook(const TrackLook&) = delete;
    TrackLook& operator=(const TrackLook&) = delete;

    // `share` is its part of the progress, which may be null.
    void LoadLook(const StageTable& table, int weather, LoadingProgress* progress, float share,
                  bool hasSunFlare = false);

    // Passes the light and each view's bloom to the device. Without records, all views have the weather's
    // bloom.
    void SetupFrameLighting(int views, std::span<const BloomRecord> bloom) const;
    // Draws the background, including the sun's glow.
    void DrawSky(const CameraNode& camera);

    const std::string gfxSetPath, trackPath, stagePath;
    int weatherIndex = 0;
    Weather weather;
    Matrix4 sunBasis; // right, up and the direction of the light
    // Skylight per channel, as spherical harmonics (1, y, z, x).
    Vector4 ambientRed{0.4694f, 0.365355f, 0.055126f, -0.183106f};
    Vector4 ambientGreen{0.608218f, 0.48664f, 0.057601f, -0.178375f};
    Vector4 ambientBlue{0.809456f, 0.691124f, 0.057868f, -0.157115f};

    Sky sky;
    std::unique_ptr<SunFlare> sunFlare;
    WaterColours waterColours;
    // Reflections of the surroundings: the sky's colours with the sun in the alpha channel, the sunlight from
    // each direction, and the look of water from each direction.
    std::array<TextureRef, 3> cubeMaps;

private:
    void LoadAmbientLight();
    void LoadWaterColours();
    void BuildCubeMaps(const std::string& reflection, LoadingProgress* progress);

    std::optional<MappedTable> sharedWeather_;
};

// For a light shining from that position to the origin: right, up and the light's direction.
Matrix4 LightBasis(const Vector3& sunPosition);
