#pragma once

#include "core/maths.h"

#include <string>

// The building blocks of a race's sounds: positioned one-shots and loops, randomness, and smoothing that does
// not depend on the frame rate.

namespace SoundChance
{
float Unit(); // 0 to 1, excluding 1
// Varies around 1 by up to `spread`, either way.
float Around(float spread);
// 1, or lower by up to `spread`
float Below(float spread);
int Index(int count);
} // namespace SoundChance

// Fractions per frame in the data are meant for 60 frames a second.
float SharePerFrame(float share, int frameMs);
float FramesIn(int frameMs);
// Moves towards the target by at most 0.05 per frame.
float RampGain(float gain, float target, int frameMs);

// A sample with a position in the race; 0 if the name is empty. `type` is a SoundSystem::SampleType.
int AllocPlaced(const std::string& name, int type, float minDistance, int priority);

struct Shot
{
    int sample = 0;
    float gain = 1.0f; // clamped to 0 to 1
    float pitch = 1.0f;
    Vector3 position{}, velocity{};
    bool echoes = true;
};
// Returns its channel, or -1. The channel frees itself.
int PlayShot(const Shot& shot);

// A sound that keeps its channel until it is stopped, whatever else wants to play: for loops, and for sounds
// that move.
class KeptSound
{
public:
    KeptSound() = default;
    ~KeptSound() { Stop(); }
    KeptSound(const KeptSound&) = delete;
    KeptSound& operator=(const KeptSound&) = delete;

    void Start(int sample, float gain = 0.0f, bool echoes = true);
    // Starts at a random point. When many cars play the same loop in step, it sounds like one that is far too
    // loud.
    void StartAnywhere(int sample, float gain, bool echoes);
    void Stop();
    // Also false if its channel was taken away when all sounds were silenced.
    bool IsPlaying() const;

    void SetGain(float gain) const;
    void SetPitch(float pitch) const;
    void Place(const Vector3& position, const Vector3& velocity) const;

private:
    int channel_ = -1;
    int frequency_ = 0; // of the sample
};
