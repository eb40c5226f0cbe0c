#pragma once

#include "platform/sample.h"

#include <array>
#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace platform
{
class SoundDevice;
class SoundStream;
class StreamPump;
class VoiceMixer;
struct MixTable;

struct Point3
{
    float x = 0.0f, y = 0.0f, z = 0.0f; // metres, or metres per second
};

struct Listener
{
    Point3 position;
    Point3 velocity;
    Point3 forward{0.0f, 0.0f, 1.0f};
    Point3 up{0.0f, 1.0f, 0.0f};
};

enum SoundOutput
{
    OUTPUT_MANUAL = -1, // time passes only while somebody calls Render
    OUTPUT_SILENCE = 0, // time passes, nothing is heard
    OUTPUT_WAVE = 1,    // has no drivers here
    OUTPUT_DEVICE = 2,
};

enum class SpeakerMode
{
    Headphones = 1,
    Mono = 2,
    Stereo = 4, // all others are mixed as stereo too
};

struct MixerParams
{
    int output = OUTPUT_DEVICE;
    int driver = 0;
    SpeakerMode speakers = SpeakerMode::Stereo;
    int rate = 44100;
};

// Where a channel joins the mix: the insert works on the room, what is dry joins behind it.
enum class MixBus : uint8_t
{
    Room,
    Dry,
};

// Changes the mix of the room bus, one block at a time, on the mixing thread: it may
// neither wait nor allocate. Samples lie in the 16-bit range.
class MixInsert
{
public:
    virtual ~MixInsert() = default;
    virtual void Process(std::span<float> left, std::span<float> right) = 0;
};

struct StreamParams
{
    bool loop = false;
    int startMs = 0;
    std::function<void()> onEnd; // called by Update, never for a loop
};

// Raw sound that the caller hands over piece by piece.
struct PcmFormat
{
    int rate = 44100;
    int channels = 2;
    int bits = 16; // 8 is unsigned, 16 signed
    size_t pieceBytes = 0;
};
// Fills a whole piece on the streaming thread; false when it was the last one.
using PcmSource = std::function<bool(std::span<std::byte>)>;

// All that the game knows of sound hardware: 64 channels that play samples in two or
// three dimensions, and some streams. Volumes are linear, 0 to 255.
//
// What a frame changes is heard together, from its Update on. Only silence does not
// wait for it: stopping, pausing and the effects volume act at once.
//
// Every operation is harmless without a device, before Open and after Close, and for
// the number of a channel whose sound has ended: the number holds a count beside the
// place, so that it never means another sound.
class Mixer
{
public:
    static constexpr int kChannels = 64;
    static constexpr int kStreams = 8;

    Mixer();
    ~Mixer();
    Mixer(const Mixer&) = delete;
    Mixer& operator=(const Mixer&) = delete;

    // For the launcher: what the machine offers, and the names of an output's drivers.
    static int DefaultOutput();
    static std::vector<std::string> Drivers(int output);

    // The insert lives until Close. False when there is no device: the game runs silently.
    bool Open(const MixerParams& params, MixInsert* insert = nullptr);
    void Close();
    // Once a frame.
    void Update();

    // Stops and frees every channel, streams included, without a word to their owners.
    void StopAll();
    // Scales all volumes that are not absolute, also of sounds already playing.
    void SetEffectsVolume(int volume);
    void SetListeners(std::span<const Listener> listeners);

    // The sound starts paused, with the sample's own volume and rate. -1 when all channels
    // are taken by sounds of higher priority.
    int Play(const SampleRef& sample, MixBus bus = MixBus::Room);
    void Stop(int channel);
    bool IsPlaying(int channel) const; // also while it is paused
    void SetPaused(int channel, bool paused);
    void SetVolume(int channel, int volume);         // follows the effects volume
    void SetVolumeAbsolute(int channel, int volume); // does not
    void SetFrequency(int channel, int hertz);
    void SetStart(int channel, int frame);
    void Place(int channel, const Point3& position, const Point3& velocity);
    // A reserved channel is never taken for another sound, not even when its own has ended.
    bool Reserve(int channel, bool reserved);
    // Gives back a channel: unreserved, stopped, and its number forgotten.
    void Release(int& channel);

    // Plays a whole sound file while decoding it. The bytes stay the caller's and must last
    // until CloseStream. Null when they cannot be decoded.
    std::shared_ptr<SoundStream> OpenStream(std::span<const std::byte> file, const StreamParams& params);
    std::shared_ptr<SoundStream> OpenStream(const PcmFormat& format, PcmSource source);
    int Play(const std::shared_ptr<SoundStream>& stream, MixBus bus = MixBus::Dry);
    // After this neither of the stream's functions is called again.
    void CloseStream(std::shared_ptr<SoundStream>& stream);

    // What the device asks for; with OUTPUT_MANUAL the caller does. Between -1 and 1.
    void Render(std::span<float> left, std::span<float> right);

private:
    struct Channel;
    struct State;
    std::unique_ptr<State> state_;
};
} // namespace platform
