#pragma once

#include "audio/race_sound.h"

#include <array>
#include <string>
#include <vector>

// Many loops that share a few channels, such as the sounds of every surface for a car's tyres. Only the
// loudest play.
class SoundChannelGroup
{
public:
    static constexpr int kMostVoices = 8;

    explicit SoundChannelGroup(int voices) : voiceCount_(voices) {}

    // Call this before loading the sample bank. Samples are numbered in this order; an empty name is silent.
    void LoadSamples(const std::vector<std::string>& names, float minDistance);

    // Starts all loops together and silent, so that those of an engine stay in step.
    void Start();
    void Stop();
    bool IsStarted() const { return started_; }
    // Once a frame, after setting the targets, the position and the volume.
    void Update(int frameMs);

    void SetTarget(int sample, float gain, float pitch)
    {
        samples_[sample].target = gain;
        samples_[sample].pitch = pitch;
    }
    float GetGain(int sample) const { return samples_[sample].gain; }
    bool IsHeard(int sample) const { return samples_[sample].voice >= 0; }

    Vector3 position, velocity;
    float volume = 1.0f; // for the whole group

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
