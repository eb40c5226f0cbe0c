#include "audio/race_sound.h"

#include "audio/sound_system.h"
#include "core/mersenne_twister.h"
#include "platform/mixer.h"

#include <algorithm>
#include <cmath>

namespace
{
int VolumeOf(float gain)
{
    return static_cast<int>(std::lround(std::clamp(gain, 0.0f, 1.0f) * 255.0f));
}

int FrequencyAt(int frequency, float pitch)
{
    return static_cast<int>(std::lround(static_cast<float>(frequency) * pitch));
}

// Starts it paused.
int PlayPaused(int sample, bool echoes)
{
    return echoes ? SoundSystem::PlaySample(sample, -1, -1, true)
                  : SoundSystem::PlaySampleEx(sample, -1, -1, true);
}
} // namespace

namespace SoundChance
{
float Unit()
{
    return EffectsRandom().UnitFloat();
}

float Around(float spread)
{
    return 1.0f - spread + 2.0f * spread * Unit();
}

float Below(float spread)
{
    return 1.0f - spread * Unit();
}

int Index(int count)
{
    return static_cast<int>((EffectsRandom().Draw() >> 1) % static_cast<uint32_t>(count));
}
} // namespace SoundChance

float FramesIn(int frameMs)
{
    return static_cast<float>(frameMs) * 0.06f;
}

float SharePerFrame(float share, int frameMs)
{
    return share >= 1.0f ? 1.0f : 1.0f - std::pow(1.0f - share, FramesIn(frameMs));
}

float RampGain(float gain, float target, int frameMs)
{
    const float most = 0.05f * FramesIn(frameMs);
    return std::clamp(gain + std::clamp(target - gain, -most, most), 0.0f, 1.0f);
}

int AllocPlaced(const std::string& name, int type, float minDistance, int priority)
{
    const int sample = SoundSystem::AllocSample(name.c_str(), type);
    SoundSystem::SetSampleMinDistance(sample, minDistance);
    SoundSystem::SetSamplePriority(sample, priority);
    return sample;
}

int PlayShot(const Shot& shot)
{
    const int channel = PlayPaused(shot.sample, shot.echoes);
    if (channel < 0)
        return channel;
    platform::Mixer& mixer = SoundSystem::GetMixer();
    mixer.SetVolume(channel, VolumeOf(shot.gain));
    SoundSystem::SetChannelFrequency(FrequencyAt(SoundSystem::GetSampleFrequency(shot.sample), shot.pitch),
                                     channel);
    SoundSystem::SetChannel3D(channel, shot.velocity, shot.position);
    mixer.SetPaused(channel, false);
    return channel;
}

void KeptSound::Start(int sample, float gain, bool echoes)
{
    Stop();
    channel_ = PlayPaused(sample, echoes);
    if (channel_ < 0)
        return;
    frequency_ = SoundSystem::GetSampleFrequency(sample);
    SoundSystem::ReserveChannel(channel_);
    SetGain(gain);
    SoundSystem::GetMixer().SetPaused(channel_, false);
}

void KeptSound::StartAnywhere(int sample, float gain, bool echoes)
{
    Start(sample, gain, echoes);
    const float frames =
        static_cast<float>(SoundSystem::GetSampleLengthMs(sample)) * static_cast<float>(frequency_) * 0.001f;
    SoundSystem::GetMixer().SetStart(channel_, static_cast<int>(SoundChance::Unit() * frames));
}

void KeptSound::Stop()
{
    if (channel_ >= 0)
        SoundSystem::GetMixer().Release(channel_);
}

bool KeptSound::IsPlaying() const
{
    return channel_ >= 0 && SoundSystem::IsChannelPlaying(channel_);
}

void KeptSound::SetGain(float gain) const
{
    SoundSystem::GetMixer().SetVolume(channel_, VolumeOf(gain));
}

void KeptSound::SetPitch(float pitch) const
{
    SoundSystem::SetChannelFrequency(FrequencyAt(frequency_, pitch), channel_);
}

void KeptSound::Place(const Vector3& position, const Vector3& velocity) const
{
    SoundSystem::SetChannel3D(channel_, velocity, position);
}
