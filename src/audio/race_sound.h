#pragma once

#include "core/maths.h"

#include <string>

// What all sounds of a race are made of: single shots and loops that stand somewhere, some chance, and
// smoothing that does not depend on how many pictures the screen shows.

namespace SoundChance
{
float Unit(); // 0 up to 1
// 1, give or take this share of it.
float Around(float spread);
// 1, or less by up to this share.
float Below(float spread);
int Index(int count);
} // namespace SoundChance

// The data's shares for each picture are meant for 60 pictures a second.
float SharePerPicture(float share, int frameMs);
float PicturesIn(int frameMs);
// Moves towards the target, by at most a twentieth of full loudness in a picture.
float RampGain(float gain, float target, int frameMs);

// A sample that stands in the race; 0 without a name. `type` is a SoundSystem::SampleType.
int AllocPlaced(const std::string& name, int type, float minDistance, int priority);

struct Shot
{
    int sample = 0;
    float gain = 1.0f; // from 0 to 1; what is beyond is cut
    float pitch = 1.0f;
    Vector3 position{}, velocity{};
    bool echoes = true;
};
// Gives its channel, or -1. Nobody has to care for it.
int PlayShot(const Shot& shot);

// A sound that keeps its channel, whoever else wants one, until it is stopped: loops, and what moves
// along while it plays.
class KeptSound
{
public:
    KeptSound() = default;
    ~KeptSound() { Stop(); }
    KeptSound(const KeptSound&) = delete;
    KeptSound& operator=(const KeptSound&) = delete;

    void Start(int sample, float gain = 0.0f, bool echoes = true);
    // Where many play the same loop each begins elsewhere: together they would sound as one, and much
    // too loud.
    void StartAnywhere(int sample, float gain, bool echoes);
    void Stop();
    // False also when its channel was taken by the silence of all sounds.
    bool IsPlaying() const;

    void SetGain(float gain) const;
    void SetPitch(float pitch) const;
    void Place(const Vector3& position, const Vector3& velocity) const;

private:
    int channel_ = -1;
    int frequency_ = 0; // of the sample
};
