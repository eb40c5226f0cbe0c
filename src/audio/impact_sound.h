#pragma once

#include "audio/race_sound.h"

#include <array>
#include <vector>

// The aftermath of a crash around the player's car: falling bolts and glass, and the body scraping along a
// wall.
class ImpactSound
{
public:
    void Load();
    void Start();
    void Stop();

    // The strength is in m/s. The strongest hit in a frame scatters debris.
    void OnImpact(const Vector3& velocity, float strength, const Vector3& position);
    void Update(const Vector3& position, const Vector3& velocity, bool scrapes, int frameMs);

private:
    static constexpr int kParticles = 5;

    struct Burst
    {
        int kind = -1; // by strength
        float strength = 0.0f;
        int durationMs = 0, elapsedMs = 0;
        float probability = 0.0f; // of a sound, per frame
        Vector3 position{}, velocity{};
    };

    void AdvanceBurst(int frameMs);
    void DropParticle(const Burst& burst) const;

    std::array<int, kParticles> particles_{};
    int scrapeSample_ = 0;
    KeptSound scrape_;
    bool started_ = false;
    float scrapeLevel_ = 0.0f;
    Burst next_, burst_;
};
