#include "audio/impact_sound.h"

#include "audio/collision_sounds.h"
#include "audio/sound_system.h"
#include "core/format_text.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace
{
constexpr int kFallMs = 200; // until the first piece lands

struct BurstKind
{
    float threshold; // m/s
    float durationMs;
    float side;        // m, size of the area where the pieces land
    float probability; // per frame, at first
    float decay;       // of the probability, per frame
    float gain, gainRandom;
};
constexpr BurstKind kKinds[] = {
    {5.0f, 600.0f, 3.0f, 0.4f, 0.045f, 0.3f, 0.4f},
    {12.0f, 900.0f, 5.0f, 0.6f, 0.035f, 0.55f, 0.2f},
    {20.0f, 1200.0f, 8.0f, 0.8f, 0.015f, 0.7f, 0.3f},
};
constexpr float kDurationSpread = 0.2f, kPitchSpread = 0.4f;
} // namespace

void ImpactSound::Load()
{
    if (CollisionSounds::IsStuntArena())
        return;
    using namespace SoundSystem;
    constexpr int kNumbers[kParticles] = {1, 3, 4, 7, 13};
    for (int i = 0; i < kParticles; ++i)
        particles_[i] =
            AllocPlaced(FormatText("impact/impact_particle_%d.wav", kNumbers[i]), SAMPLE_3D, 1.0f, 50);
    scrapeSample_ = AllocPlaced("impact/scrape_3.wav", SAMPLE_3D_LOOP, 5.0f, 150);
}

void ImpactSound::Start()
{
    next_ = burst_ = {};
    scrapeLevel_ = 0.0f;
    scrape_.Start(scrapeSample_);
    started_ = true;
}

void ImpactSound::Stop()
{
    scrape_.Stop();
    started_ = false;
}

void ImpactSound::OnImpact(const Vector3& velocity, float strength, const Vector3& position)
{
    int kind = -1;
    while (kind + 1 < static_cast<int>(std::size(kKinds)) && strength > kKinds[kind + 1].threshold)
        ++kind;
    if (!started_ || kind < 0 || (next_.kind >= 0 && next_.strength >= strength))
        return;
    next_ = {.kind = kind,
             .strength = strength,
             .durationMs = static_cast<int>(kKinds[kind].durationMs * SoundChance::Around(kDurationSpread)),
             .probability = kKinds[kind].probability,
             .position = position,
             .velocity = velocity};
}

void ImpactSound::Update(const Vector3& position, const Vector3& velocity, bool scrapes, int frameMs)
{
    constexpr float kFullSpeed = 30.0f; // m/s
    if (!started_)
        return;
    scrapeLevel_ = Lerp(scrapeLevel_, scrapes ? 1.0f : 0.0f, SharePerFrame(0.16f, frameMs));
    const float speed = Length(velocity) / kFullSpeed;
    scrape_.SetGain(scrapeLevel_ * speed * 240.0f / 255.0f);
    scrape_.SetPitch(std::clamp(speed, 0.7f, 1.75f));
    scrape_.Place(position, velocity);

    if (next_.kind >= 0)
        burst_ = std::exchange(next_, {});
    if (burst_.kind >= 0)
        AdvanceBurst(frameMs);
}

void ImpactSound::AdvanceBurst(int frameMs)
{
    burst_.elapsedMs += frameMs;
    if (burst_.elapsedMs <= kFallMs)
        return;
    const float frames = FramesIn(frameMs);
    if (SoundChance::Unit() < burst_.probability * frames)
        DropParticle(burst_);
    // The debris keeps moving with whatever was hit.
    burst_.position += burst_.velocity * (static_cast<float>(frameMs) * 0.001f);
    burst_.probability *= std::pow(1.0f - kKinds[burst_.kind].decay, frames);
    if (burst_.elapsedMs > burst_.durationMs + kFallMs)
        burst_ = {};
}

void ImpactSound::DropParticle(const Burst& burst) const
{
    const BurstKind& kind = kKinds[burst.kind];
    const auto aside = [&kind] { return kind.side * (SoundChance::Unit() - 0.5f); };
    const Vector3 offset{aside(), 0.0f, aside()};
    PlayShot({.sample = particles_[SoundChance::Index(kParticles)],
              .gain = kind.gain * SoundChance::Below(kind.gainRandom),
              .pitch = SoundChance::Around(kPitchSpread),
              .position = burst.position + offset});
}
