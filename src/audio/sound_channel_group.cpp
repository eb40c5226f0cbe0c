#include "audio/sound_channel_group.h"

#include "audio/sound_system.h"

#include <algorithm>

namespace
{
constexpr int kLoopPriority = 200;
}

void SoundChannelGroup::LoadSamples(const std::vector<std::string>& names, float minDistance)
{
    samples_.clear();
    for (const std::string& name : names)
        samples_.push_back(
            {.handle = AllocPlaced(name, SoundSystem::SAMPLE_3D_LOOP, minDistance, kLoopPriority)});
}

void SoundChannelGroup::Start()
{
    Stop();
    for (Sample& sample : samples_)
        sample = {.handle = sample.handle};
    for (int i = 0; i < std::min(voiceCount_, static_cast<int>(samples_.size())); ++i)
        Play(i, i, 0.0f);
    started_ = true;
}

void SoundChannelGroup::Stop()
{
    for (Voice& voice : voices_)
    {
        voice.loop.Stop();
        voice.sample = -1;
    }
    started_ = false;
}

void SoundChannelGroup::Play(int sample, int voice, float gain)
{
    Voice& taken = voices_[voice];
    if (taken.sample >= 0)
        samples_[taken.sample].voice = -1;
    taken.loop.Start(samples_[sample].handle, gain);
    taken.sample = sample;
    samples_[sample].voice = voice;
}

int SoundChannelGroup::FindQuieterVoice(float gain) const
{
    for (int i = 0; i < voiceCount_; ++i)
        if (voices_[i].sample < 0 || samples_[voices_[i].sample].gain < gain)
            return i;
    return -1;
}

void SoundChannelGroup::Update(int frameMs)
{
    if (!started_)
        return;
    for (Sample& sample : samples_)
        sample.gain = RampGain(sample.gain, sample.target, frameMs);
    for (int i = 0; i < static_cast<int>(samples_.size()); ++i)
        if (samples_[i].voice < 0 && samples_[i].gain > 0.0f)
            if (const int voice = FindQuieterVoice(samples_[i].gain); voice >= 0)
                Play(i, voice, samples_[i].gain * volume);
    for (int i = 0; i < voiceCount_; ++i)
    {
        Voice& voice = voices_[i];
        if (voice.sample < 0)
            continue;
        const Sample& sample = samples_[voice.sample];
        if (!voice.loop.IsPlaying()) // all sounds were stopped, or no channel was free
            voice.loop.Start(sample.handle);
        voice.loop.SetPitch(sample.pitch);
        voice.loop.Place(position, velocity);
        voice.loop.SetGain(volume * sample.gain);
    }
}
