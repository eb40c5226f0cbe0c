#pragma once

#include "core/exported.h"
#include "core/maths.h"

#include <span>
#include <string>

struct GameEvent;
class ScriptState;
namespace platform
{
class Mixer;
}

// Every sound of the game: the table of samples, the listeners, the menu sounds, and
// the frame's work for music and reverb. See also reverb.h and music_player.h.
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
    MENUSFX_PODIUM = 6, // a tune of some seconds
};

// Start-up, with the launcher's choices: an output and driver of platform::Mixer, a
// platform::SpeakerMode and the rate in Hz. `hardware` chooses the mixer's room reverb for
// the whole run in place of the seven echoes.
void Init(int output, int driver, int speakerMode, int mixRate, bool hardware);
// The second stage, while the start picture shows: menu sounds, script table, playlists.
void InitSounds();
// Ends music, reverb and device. Harmless without Init.
void Shutdown();

// The frame's work; also called by whoever keeps the game waiting.
void Update();

// No effect is heard until the end of the silence; music and menu sounds are.
void MuteEffects();
void UnmuteEffects();
bool AreEffectsMuted();

// Gives a handle, valid until the bank is freed; 0 is no sample. The name is relative to
// data/sound/, and its first allocation decides the type. The flag has no meaning.
EXPORTED int AllocSample(const char* name, int type, int flag = 0);
// Reads all allocated samples, and the menu sounds.
void LoadSampleBank();
void FreeSampleBank();
int GetSampleFrequency(int sample);
int GetSampleLengthMs(int sample); // -1 for a bad handle
void SetSampleVolume(int sample, int volume);
void SetSampleMinDistance(int sample, float distance);
void SetSamplePriority(int sample, int priority); // counts from the next load on

// Each gives a channel, or -1. Volume -1 is the sample's own, position -1 its beginning.
// With `keepPaused` nothing is set, and the caller starts the channel.
int PlaySample(int sample, int volume = -1, int position = -1, bool keepPaused = false);
// The same past the echoes.
int PlaySampleEx(int sample, int volume = -1, int position = -1, bool keepPaused = false);
bool ReserveChannel(int channel);
bool UnreserveChannel(int channel);
void SetChannelFrequency(int frequency, int channel);
void SetChannel3D(int channel, const Vector3& velocity, const Vector3& position);
bool IsChannelPlaying(int channel);
EXPORTED void MuteAllSound();
// For what sets volumes, pauses and frees channels of its own.
platform::Mixer& GetMixer();

void SetListener(const Vector3& position, const Vector3& velocity, const Matrix4& orientation);
void SetSplitScreenListeners(std::span<const Vector3> positions); // 1 to 4
std::span<const Vector3> GetListeners();
// Whether a listener stands closer than sqrt(a x b). Who is above the water hears nothing
// from below it.
bool IsNearListener(const Vector3& point, float a, float b);

// One of MenuSfx; any other number plays nothing.
void PlayMenuSound(int index);

// Where the one-shots of the stunt events sound.
void SetStuntSoundPosition(const Vector3& position);
// The listener for all sound events.
int OnAudioEvent(const GameEvent* event, void* userData);
// Makes the script table `AUDIO`; again whenever the script host has started anew.
EXPORTED void InitAudioScriptFunctions(ScriptState& scripts);
EXPORTED void MusicInit();
} // namespace SoundSystem
