#pragma once

#include "platform/listener.h"
#include "platform/mix_engine.h"
#include "platform/sample.h"
#include "platform/sound_device.h"

#include <array>
#include <chrono>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace platform
{
enum SoundOutput
{
    OUTPUT_MANUAL = -1, // time passes only while somebody calls Render
    OUTPUT_SILENCE = 0, // time passes, nothing is heard
    OUTPUT_WAVE = 1,    // has no drivers here
    OUTPUT_DEVICE = 2,
};

enum SpeakerMode
{
    SPEAKERS_HEADPHONES = 1,
    SPEAKERS_MONO = 2,
    SPEAKERS_STEREO = 4, // all others are mixed as stereo too
};

struct MixerParams
{
    int output = OUTPUT_DEVICE;
    int driver = 0;
    int speakers = SPEAKERS_STEREO;
    int rate = 44100;
    MixInsert* insert = nullptr; // must last until Close
};

struct StreamParams
{
    bool loop = false;
    int startMs = 0;
};

// All that the game knows of sound hardware: 64 channels that play samples in two or
// three dimensions, and some streams. Volumes are linear, 0 to 255.
//
// What a frame changes is heard together, from its Update on. Only silence does not
// wait: stopping, pausing and the effects volume act at once.
//
// Every operation is harmless without a device, before Open and after Close, and for
// the number of a sound that has ended: a number holds a count beside the channel's
// place, so that it never means another sound.
class Mixer
{
public:
    ~Mixer() { Close(); }

    // For the launcher: what the machine offers, and the names of an output's drivers.
    static int DefaultOutput();
    static std::vector<std::string> Drivers(int output);

    // False when there is no device: the game goes on in silence.
    bool Open(const MixerParams& params);
    void Close();
    // Once a frame.
    void Update();

    // Stops and frees every channel, also those of streams.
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
    void SetStart(int channel, int frame); // before the sound is first heard
    void Place(int channel, const Point3& position, const Point3& velocity);
    // A reserved channel is never taken for another sound, not even when its own has ended.
    bool Reserve(int channel, bool reserved);
    // Gives a channel back: unreserved, stopped, and its number forgotten.
    void Release(int& channel);

    // Plays a sound file while decoding it. Null when that is not possible.
    StreamRef OpenStream(std::shared_ptr<const std::vector<std::byte>> file, const StreamParams& params = {});
    StreamRef OpenStream(const PcmFormat& format, PcmSource source);
    int Play(const StreamRef& stream, MixBus bus = MixBus::Dry);
    // After this the stream's source is not running, and never runs again.
    void CloseStream(StreamRef& stream);

    // What the device asks for; with OUTPUT_MANUAL the caller does. Samples between -1 and 1.
    void Render(std::span<float> left, std::span<float> right);

private:
    struct Channel
    {
        int number = 0;
        SampleRef sample;
        StreamRef stream;
        MixBus bus = MixBus::Room;
        bool paused = true;
        bool reserved = false;
        bool absolute = false;
        bool hasPosition = false;
        int volume = 255;
        int priority = 0;
        int frequency = 0;
        uint32_t start = 0;
        Point3 position, velocity;

        bool IsTaken() const { return sample || stream; }
    };
    // What the mixing thread may still be reading.
    struct Retired
    {
        SampleRef sample;
        StreamRef stream;
        uint64_t lastTable;
    };

    Channel* Find(int number);
    const Channel* Find(int number) const;
    Channel* ChooseChannel(int priority);
    Channel* FreeStreamChannel();
    int Start(Channel& channel, MixBus bus);
    void Silence(Channel& channel);
    void DropEnded();
    void DropRetired();
    void RenderElapsedTime();
    ChannelState StateOf(const Channel& channel) const;
    void Publish();
    int PlaceOf(const Channel& channel) const { return static_cast<int>(&channel - channels_.data()); }

    MixerParams params_;
    std::unique_ptr<MixEngine> engine_; // null while closed
    SoundDevice device_;
    MixTable table_; // as last published
    std::array<Channel, MixTable::kChannels> channels_;
    std::vector<Listener> listeners_;
    std::vector<Retired> retired_;
    int count_ = 0; // of all sounds that were ever started
    std::chrono::steady_clock::time_point lastUpdate_;
    bool silent_ = false;
};
} // namespace platform
