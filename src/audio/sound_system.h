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

// All sound in the game: the sample table, listeners, menu sounds, and per-frame work for music and reverb.
// See also reverb.h and music_player.h.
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
    MENUSFX_PODIUM = 6, // a tune several seconds long
};

// For start-up, with the launcher's settings: an output and driver of platform::Mixer, a
// platform::SpeakerMode, and the rate in Hz. `hardware` picks the mixer's room reverb instead of the seven
// echoes.
void Init(int output, int driver, int speakerMode, int mixRate, bool hardware);
// The second stage, while the start screen is shown: menu sounds, script table, playlists.
void InitSounds();
// Stops music and reverb and closes the device. Safe without Init.
void Shutdown();

// Once a frame. Anything that keeps the game waiting must call it too.
void Update();

// Silences effects until UnmuteEffects; music and menu sounds still play.
void MuteEffects();
void UnmuteEffects();

// Returns a handle that is valid until the bank is freed; 0 means none. The name is relative to data/sound/.
// The first allocation of a name decides its type. `flag` is unused.
EXPORTED int AllocSample(const char* name, int type, int flag = 0);
// Loads all allocated samples, and the menu sounds.
void LoadSampleBank();
void FreeSampleBank();
int GetSampleFrequency(int sample);
int GetSampleLengthMs(int sample); // -1 for an invalid handle
void SetSampleMinDistance(int sample, float distance);
void SetSamplePriority(int sample, int priority); // takes effect with the next load

// Both return a channel, or -1. -1 stands for the sample's own volume, which is 0 until SetSampleVolume, or
// for its beginning. With `keepPaused` no volume is set, and the caller starts the channel.
int PlaySample(int sample, int volume = -1, int position = -1, bool keepPaused = false);
// The same, bypassing the echoes.
int PlaySampleEx(int sample, int volume = -1, int position = -1, bool keepPaused = false);
bool ReserveChannel(int channel);
void SetChannelFrequency(int frequency, int channel);
void SetChannel3D(int channel, const Vector3& velocity, const Vector3& position);
bool IsChannelPlaying(int channel);
EXPORTED void MuteAllSound();
// For code that controls channels itself.
platform::Mixer& GetMixer();

// No caller in the game.
void SetSampleVolume(int sample, int volume);
bool UnreserveChannel(int channel);

void SetListener(const Vector3& position, const Vector3& velocity, const Matrix4& orientation);
void SetSplitScreenListeners(std::span<const Vector3> positions); // 1 to 4
std::span<const Vector3> GetListeners();
// Whether a listener is closer than sqrt(a * b). Listeners above water hear nothing from below it.
bool IsNearListener(const Vector3& point, float a, float b);

// One of MenuSfx; other numbers play nothing.
void PlayMenuSound(int index);

// The position of one-shots in stunts.
void SetStuntSoundPosition(const Vector3& position);
// The listener for all sound events.
void OnAudioEvent(const GameEvent* event, void* userData);
// Creates the script table `AUDIO`. Call it again whenever the script host has been restarted.
EXPORTED void InitAudioScriptFunctions(ScriptState& scripts);
EXPORTED void MusicInit();
} // namespace SoundSystem
