#pragma once

#include "core/mapped_property.h"
#include "core/maths.h"
#include "race/race_view.h"
#include "world/track.h"

#include <span>
#include <vector>

// Data.Effect.ExplosionBloom
struct ExplosionBloomSettings
{
    float radius = 0.0f; // m; how far an explosion is felt, 0 for everywhere
    float durationMs = 0.0f;
    Vector4 bloomColor;
    float bloomTolerance = 0.0f;
    float bloomScale = 0.0f;
    float decayPower = 0.0f; // no effect
    float cameraShakeScale = 0.0f;
};

// An explosion lights up the views near it and shakes the cameras of the cars around it.
class ExplosionBloom
{
public:
    ExplosionBloom();
    ~ExplosionBloom();
    ExplosionBloom(const ExplosionBloom&) = delete;
    ExplosionBloom& operator=(const ExplosionBloom&) = delete;

    void OnExplosion(const Vector3& position, float strength);
    // How strongly each view glows: the track's own bloom, or more.
    void Update(std::span<const RaceView> views, const BloomRecord& track, std::span<BloomRecord> bloom,
                int timeMs);

private:
    struct Explosion
    {
        int timeMs;
        Vector3 position;
    };

    float Age(const Explosion& explosion) const; // 0 to 1; above 1 it is over
    float BrightnessAt(const Vector3& position) const;
    void ShakeCameras(const Vector3& position, float strength) const;

    ExplosionBloomSettings settings_;
    MappedTable settingsTable_;
    std::vector<Explosion> explosions_;
    int timeMs_ = 0; // of the last frame
};
