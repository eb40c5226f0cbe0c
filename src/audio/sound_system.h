#pragma once

#include "core/maths.h"
#include "platform/mixer.h"

#include <span>

struct GameEvent;

// Every sound of the game: the table of samples, the listeners, the menu sounds, and
// the frame's work for music and reverb.
namespace SoundSystem
{
enum SampleType
{
    SAMPLE_2D = 0,
    SAMPLE_2D_LOOP = 1,
    SAMPLE_3D = 2,
    SAMPLE_3D_LOOP = 3,
    SAMPLE_STEREO = 4,
    SAMPLE_STEREO_LOOP = 5,
};

enum MenuSfx
{
    MENUSFX_MOVE = 0,
    MENUSFX_SELECT = 1,
    MENUSFX_BACK = 2,
    MENUSFX_ERROR = 3,
    MENUSFX_CARD = 4,
    MENUSFX_SHOW_TUTORIAL_SCREEN = 5,
};

// Start-up, with the launcher's choices: an output and driver of platform::Mixer, a
// platform::SpeakerMode and the rate in Hz. `hardware` chooses the room reverb for the
// whole run in place of the seven echo taps.
void Init(int output, int driver, int speakerMode, int mixRate, bool hardware);
// The second stage, while the start picture shows: menu sounds, script table, playlists.
void InitSounds();
// Ends music, reverb and device. Harmless without Init.
void Shutdown();

// The frame's work; also called by whoever keeps the game waiting.
void Update();

bool IsHardwareMode();
void SetDoppler(bool on);
// While muted, a change of the effects volume is only remembered.
void MuteEffects();
void UnmuteEffects();

// A handle is valid until the bank is freed; 0 is no sample. The names are relative to
// data/sound/. The first allocation of a name decides its type.
__attribute__((visibility("default"))) int AllocSample(const char* name, int type, int flag = 0);
// Reads all allocated samples, and the menu sounds.
void LoadSampleBank();
void FreeSampleBank();
int GetSampleFrequency(int sample);
int GetSampleLengthMs(int sample); // -1 for a bad handle
void SetSampleVolume(int sample, int volume);
void SetSampleMinDistance(int sample, float distance);
void SetSamplePriority(int sample, int priority); // heard from the next bank load on

// Each gives a channel, or -1. Volume -1 is the sample's own, position -1 its beginning.
// With `keepPaused` nothing is set, and the caller starts the channel.
int PlaySample(int sample, int volume = -1, int position = -1, bool keepPaused = false);
// The same past the reverb.
int PlaySampleEx(int sample, int volume = -1, int position = -1, bool keepPaused = false);
bool ReserveChannel(int channel);
bool UnreserveChannel(int channel);
void SetChannelFrequency(int frequency, int channel);
void SetChannel3D(int channel, const Vector3& velocity, const Vector3& position);
bool IsChannelPlaying(int channel);
__attribute__((visibility("default"))) void MuteAllSound();

void SetListener(const Vector3& position, const Vector3& velocity, const Matrix4& orientation);
void SetSplitScreenListeners(std::span<const Vector3> positions);
std::span<const Vector3> GetListeners();
// Whether a listener stands closer than sqrt(a x b). Water hides what is below from those above.
bool IsNearListener(const Vector3& point, float a, float b);

void PlayMenuSound(int index);

// The listener for all sound events, and the script table `AUDIO`.
int OnAudioEvent(const GameEvent* event, void* userData);
__attribute__((visibility("default"))) void InitAudioScriptFunctions();

// For what sets volumes, starts and pauses channels of its own.
platform::Mixer& GetMixer();
} // namespace SoundSystem
