#pragma once

#include "audio/race_sound.h"

#include <array>
#include <string>
#include <vector>

// Many loops of one thing, like all that its tyres can roll on, on a few channels: the loudest
// of them are heard.
class SoundChannelGroup
{
public:
    static constexpr int kMostVoices = 8;

    explicit SoundChannelGroup(int voices) : voiceCount_(voices) {}

    // Before the bank is loaded. Each name is a sample, in the order in which they are counted
    // from then on; an empty one stays silent.
    void LoadSamples(const std::vector<std::string>& names, float minDistance);

    // All loops begin together, and silently: what follows one engine stays in step.
    void Start();
    void Stop();
    bool IsStarted() const { return started_; }
    // Once a picture, when the targets, the place and the volume are set.
    void Update(int frameMs);

    void SetTarget(int sample, float gain, float pitch)
    {
        samples_[sample].target = gain;
        samples_[sample].pitch = pitch;
    }
    float GetGain(int sample) const { return samples_[sample].gain; }
    bool IsHeard(int sample) const { return samples_[sample].voice >= 0; }

    Vector3 position, velocity;
    float volume = 1.0f; // of all

private:
    struct Sample
    {
        int handle = 0;
        float gain = 0.0f, target = 0.0f;
        float pitch = 1.0f;
        int voice = -1;
    };
    struct Voice
    {
        KeptSound loop;
        int sample = -1;
    };

    void Play(int sample, int voice, float gain);
    int FindQuieterVoice(float gain) const;

    std::vector<Sample> samples_;
    std::array<Voice, kMostVoices> voices_;
    int voiceCount_;
    bool started_ = false;
};
