#include "audio/sound_system.h"

#include "app/settings.h"
#include "audio/music_player.h"
#include "audio/reverb.h"
#include "core/file.h"
#include "core/path_name.h"
#include "platform/mixer.h"
#include "script/script_state.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <utility>
#include <vector>

namespace SoundSystem
{
namespace
{
constexpr const char* kSampleFolder = "data/sound/";
constexpr size_t kMostSamples = 511;
constexpr int kLowestFrequency = 800;
constexpr int kHighestFrequency = 180000;
constexpr int kMenuSounds = 7;

struct SoundSample
{
    std::string name; // in lower case
    int type = SAMPLE_2D;
    int priority = 1;
    int volume = 0;
    float minDistance = 0.0f;
    platform::SampleRef loaded;
};

std::unique_ptr<platform::MixInsert> reverb; // must outlive the mixer, which runs it
platform::Mixer mixer;
bool hardwareMode = false;

std::vector<SoundSample> bank; // handles start at 1
std::array<std::string, kMenuSounds> menuSoundNames;
std::array<int, kMenuSounds> menuSounds{};

int effectsVolume = 255;
bool muted = false;
std::vector<Vector3> listeners;

platform::Point3 ToPoint(const Vector3& v)
{
    return {v.x, v.y, v.z};
}

SoundSample* FindRecord(int handle)
{
    return handle > 0 && handle <= static_cast<int>(bank.size()) ? &bank[handle - 1] : nullptr;
}

platform::SampleRef FindLoaded(int handle)
{
    const SoundSample* record = FindRecord(handle);
    return record ? record->loaded : nullptr;
}

platform::SampleKind KindOf(int type)
{
    return {.placed = type == SAMPLE_3D || type == SAMPLE_3D_LOOP,
            .loop = type == SAMPLE_2D_LOOP || type == SAMPLE_3D_LOOP || type == SAMPLE_STEREO_LOOP};
}

void LoadRecord(SoundSample& record)
{
    const std::string path = kSampleFolder + record.name;
    record.loaded = platform::LoadSample(KCORE::File::ReadAll(path), KindOf(record.type));
    if (!record.loaded)
    {
        std::fprintf(stderr, "%s: not a sound that can be decoded; it stays silent\n", path.c_str());
        return;
    }
    record.loaded->volume = record.volume;
    record.loaded->priority = record.priority;
    record.loaded->minDistance = record.minDistance;
}

void LoadMenuSounds(const char* path)
{
    ScriptState state;
    state.RunFile(path);
    const ScriptStackGuard guard(state);
    const ScriptValueRef names = state.GetGlobal("MenuSfx");
    constexpr const char* kKeys[kMenuSounds] = {"Move", "Select",         "Back",  "Error",
                                                "Card", "TutorialScreen", "Podium"};
    for (int i = 0; i < kMenuSounds; ++i)
        menuSoundNames[i] = names.GetFieldString(kKeys[i]);
}

void AllocMenuSounds()
{
    for (int i = 0; i < kMenuSounds; ++i)
        menuSounds[i] = menuSoundNames[i].empty() ? 0 : AllocSample(menuSoundNames[i].c_str(), SAMPLE_2D, 1);
}

// The room reverb applies to positioned sounds. The echoes apply to everything that does not bypass them.
platform::MixBus BusFor(const platform::Sample& sample, bool pastReverb)
{
    const bool echoes = hardwareMode ? sample.kind.placed : !pastReverb;
    return echoes ? platform::MixBus::Room : platform::MixBus::Dry;
}

int Play(int handle, bool pastReverb, int volume, int position, bool keepPaused)
{
    const platform::SampleRef sample = FindLoaded(handle);
    const int channel = sample ? mixer.Play(sample, BusFor(*sample, pastReverb)) : -1;
    if (channel < 0 || keepPaused)
        return channel;
    if (volume != -1)
        mixer.SetVolume(channel, volume);
    if (position != -1)
        mixer.SetStart(channel, position);
    mixer.SetPaused(channel, false);
    return channel;
}

// Keeps the listener level: only the direction over the ground counts.
platform::Point3 LevelForward(const Vector3& view)
{
    const float lengthSq = view.x * view.x + view.z * view.z;
    if (lengthSq <= 1e-9f)
        return {0.0f, 0.0f, view.y > 0.0f ? 1.0f : -1.0f};
    const float scale = 1.0f / std::sqrt(lengthSq);
    return {view.x * scale, 0.0f, view.z * scale};
}

// Flattens the direction, but keeps the speed.
platform::Point3 LevelVelocity(const Vector3& velocity)
{
    const float lengthSq = velocity.x * velocity.x + velocity.z * velocity.z;
    if (lengthSq <= 1e-9f)
        return {};
    const float scale = Length(velocity) / std::sqrt(lengthSq);
    return {velocity.x * scale, 0.0f, velocity.z * scale};
}
} // namespace

void Init(int output, int driver, int speakerMode, int mixRate, bool hardware)
{
    Shutdown();
    effectsVolume = 255;
    muted = false;
    hardwareMode = hardware;
    reverb = CreateReverb(mixRate, hardware);
    mixer.Open({.output = output,
                .driver = driver,
                .speakers = speakerMode,
                .rate = mixRate,
                .insert = reverb.get()});
    MusicInit();
}

void InitSounds()
{
    LoadMenuSounds("data/sound/sounds.ked");
    MusicPlayer::LoadPlaylists();
}

void Shutdown()
{
    MusicPlayer::Shutdown();
    mixer.Close();
    ForgetReverb();
    reverb.reset();
    bank.clear();
    listeners.clear();
}

void Update()
{
    const int wanted = GetSettings().audio.sfxVolume * 255 / 100;
    if (wanted != effectsVolume)
    {
        effectsVolume = wanted;
        if (!muted)
            mixer.SetEffectsVolume(effectsVolume);
    }
    MusicPlayer::Update();
    mixer.Update();
}

void MuteEffects()
{
    muted = true;
    mixer.SetEffectsVolume(0);
}

void UnmuteEffects()
{
    muted = false;
    mixer.SetEffectsVolume(effectsVolume);
}

int AllocSample(const char* fileName, int type, int /*flag*/)
{
    if (*fileName == '\0')
        return 0;
    std::string name = ToLower(fileName);
    const auto known = std::ranges::find(bank, name, &SoundSample::name);
    if (known != bank.end())
        return static_cast<int>(known - bank.begin()) + 1;
    if (bank.size() == kMostSamples)
    {
        static bool told = false;
        if (!std::exchange(told, true))
            std::fprintf(stderr, "More than %zu samples: %s and all later ones stay silent\n", kMostSamples,
                         fileName);
        return 0;
    }
    bank.push_back({.name = std::move(name), .type = type, .loaded = nullptr});
    return static_cast<int>(bank.size());
}

void LoadSampleBank()
{
    if (MusicPlayer::IsActive())
        MusicPlayer::Stop();
    MuteAllSound();
    AllocMenuSounds();
    for (SoundSample& record : bank)
        LoadRecord(record);
}

void FreeSampleBank()
{
    MusicPlayer::Stop();
    MuteAllSound();
    bank.clear();
}

int GetSampleFrequency(int sample)
{
    const platform::SampleRef loaded = FindLoaded(sample);
    return loaded ? loaded->rate : 0;
}

int GetSampleLengthMs(int sample)
{
    const platform::SampleRef loaded = FindLoaded(sample);
    return loaded ? static_cast<int>(std::lround(loaded->frames * 1000.0 / loaded->rate)) : -1;
}

void SetSampleVolume(int sample, int volume)
{
    SoundSample* record = FindRecord(sample);
    if (!record)
        return;
    record->volume = volume;
    if (record->loaded)
        record->loaded->volume = std::clamp(volume, 0, 255);
}

void SetSampleMinDistance(int sample, float distance)
{
    SoundSample* record = FindRecord(sample);
    if (!record)
        return;
    record->minDistance = std::max(distance, 1.0f);
    if (record->loaded)
        record->loaded->minDistance = record->minDistance;
}

void SetSamplePriority(int sample, int priority)
{
    if (SoundSample* record = FindRecord(sample))
        record->priority = priority;
}

int PlaySample(int sample, int volume, int position, bool keepPaused)
{
    return Play(sample, false, volume, position, keepPaused);
}

int PlaySampleEx(int sample, int volume, int position, bool keepPaused)
{
    return Play(sample, true, volume, position, keepPaused);
}

bool ReserveChannel(int channel)
{
    return channel == -1 || mixer.Reserve(channel, true);
}

bool UnreserveChannel(int channel)
{
    return channel == -1 || mixer.Reserve(channel, false);
}

void SetChannelFrequency(int frequency, int channel)
{
    if (frequency != 0)
        mixer.SetFrequency(channel, std::clamp(frequency, kLowestFrequency, kHighestFrequency));
}

void SetChannel3D(int channel, const Vector3& velocity, const Vector3& position)
{
    const platform::Point3 level{velocity.x, 0.0f, velocity.z};
    mixer.Place(channel, ToPoint(position), GetSettings().audio.dopplerEffects ? level : platform::Point3{});
}

bool IsChannelPlaying(int channel)
{
    return mixer.IsPlaying(channel);
}

void MuteAllSound()
{
    mixer.StopAll();
}

platform::Mixer& GetMixer()
{
    return mixer;
}

void SetListener(const Vector3& position, const Vector3& velocity, const Matrix4& orientation)
{
    listeners = {position};
    const platform::Listener listener{.position = ToPoint(position),
                                      .velocity = GetSettings().audio.dopplerEffects ? LevelVelocity(velocity)
                                                                                     : platform::Point3{},
                                      .forward = LevelForward(orientation.Row(2))};
    mixer.SetListeners({&listener, 1});
}

void SetSplitScreenListeners(std::span<const Vector3> positions)
{
    listeners.assign(positions.begin(), positions.end());
    std::array<platform::Listener, 4> placed;
    for (size_t i = 0; i < positions.size(); ++i)
        placed[i].position = ToPoint(positions[i]);
    mixer.SetListeners(std::span(placed).first(positions.size()));
}

std::span<const Vector3> GetListeners()
{
    return listeners;
}

bool IsNearListener(const Vector3& point, float a, float b)
{
    const bool underWater = GetSurroundings().hasWater && point.y < 0.0f;
    return std::ranges::any_of(
        listeners, [&](const Vector3& listener)
        { return LengthSq(point - listener) < a * b && !(underWater && listener.y > 0.0f); });
}

void PlayMenuSound(int index)
{
    if (index < 0 || index >= kMenuSounds)
        return;
    const int channel = PlaySample(menuSounds[index], -1, -1, true);
    const int volume = GetSettings().audio.sfxVolume * 92 / 100;
    mixer.SetVolumeAbsolute(channel, volume);
    mixer.SetPaused(channel, false);
    if (index == MENUSFX_PODIUM && channel != -1 && volume > 0) // two tunes at once would clash
        MusicPlayer::Pause(static_cast<float>(GetSampleLengthMs(menuSounds[index])));
}

void MusicInit()
{
    MusicPlayer::Init();
}
} // namespace SoundSystem
