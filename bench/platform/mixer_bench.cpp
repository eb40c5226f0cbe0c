/*
 * Compares the mixer with OpenAL at 64 looping voices. Both sides get the same sound, pitches and
 * places and render blocks of 512 frames on demand, so no sound device sets the pace. One row
 * times the mixing, one the mixing with reverb and one the moving of all voices. The reverb has no
 * counterpart and is measured against the duration of the block itself.
 */
#include "platform/mixer.h"

#include "audio/software_reverb.h"
#include "support/row.h"
#include "writers/wav_writer.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

#include <chrono>
#include <cmath>
#include <memory>
#include <string_view>
#include <vector>

namespace
{
constexpr int kRate = 44100;
constexpr int kFrames = 512; // one callback of a sound device
constexpr int kVoices = 64;

// Two seconds of a quiet sine in mono, 88,200 samples.
Sound Loop()
{
    Sound sound{kRate, 1, {}};
    for (int i = 0; i < 2 * kRate; ++i)
        sound.samples.push_back(0.1f * std::sin(0.05f * static_cast<float>(i)));
    return sound;
}

// Voices all around the listener, each with its own pitch.
float PitchOf(int voice)
{
    // From 0.5 for the first voice to about 1.95 for the last, so voices are both slowed down and
    // sped up.
    return 0.5f + 0.023f * static_cast<float>(voice);
}
platform::Point3 PlaceOf(int voice, float radius)
{
    // 64 steps of 0.1 rad go just once around the circle.
    const float angle = 0.1f * static_cast<float>(voice);
    return {radius * std::cos(angle), 0.0f, radius * std::sin(angle)};
}

struct OurVoices
{
    explicit OurVoices(platform::MixInsert* insert = nullptr)
    {
        mixer.Open({.output = platform::OUTPUT_MANUAL, .rate = kRate, .insert = insert});
        mixer.SetListeners(std::vector{platform::Listener{}});
        const auto sample = platform::LoadSample(WriteWav(Loop()), {.placed = true, .loop = true});
        for (int i = 0; i < kVoices; ++i)
        {
            // Pitch and place are set before the voice is released from its pause.
            channels.push_back(mixer.Play(sample));
            mixer.SetFrequency(channels[i], static_cast<int>(kRate * PitchOf(i)));
            mixer.Place(channels[i], PlaceOf(i, 5.0f), {});
            mixer.SetPaused(channels[i], false);
        }
        mixer.Update();
    }
    void Render() { mixer.Render(left, right); }

    platform::Mixer mixer;
    std::vector<int> channels;
    // The right side is a copy of the left, which is declared first, so both have room for one
    // block.
    std::vector<float> left = std::vector<float>(kFrames), right = left;
};

// The same with a well-known library, without a device behind it.
struct TheirVoices
{
    TheirVoices()
    {
        // These functions belong to an extension and have to be looked up by name at run time.
        const auto open = Function<LPALCLOOPBACKOPENDEVICESOFT>("alcLoopbackOpenDeviceSOFT");
        render = Function<LPALCRENDERSAMPLESSOFT>("alcRenderSamplesSOFT");
        device = open(nullptr);
        // Stereo floats at the rate of the sound, with HRTF switched off, since its filters would
        // add work for each voice. The zero ends the list.
        const ALCint attributes[] = {ALC_FORMAT_CHANNELS_SOFT,
                                     ALC_STEREO_SOFT,
                                     ALC_FORMAT_TYPE_SOFT,
                                     ALC_FLOAT_SOFT,
                                     ALC_FREQUENCY,
                                     kRate,
                                     ALC_HRTF_SOFT,
                                     ALC_FALSE,
                                     0};
        context = alcCreateContext(device, attributes);
        // The al functions below work on the current context, so this has to come before them.
        alcMakeContextCurrent(context);

        const Sound loop = Loop();
        const Bytes pcm = ToPcm16(loop);
        alGenBuffers(1, &buffer);
        alBufferData(buffer, AL_FORMAT_MONO16, pcm.data(), static_cast<ALsizei>(pcm.size()), kRate);
        sources.resize(kVoices);
        alGenSources(kVoices, sources.data());
        const ALint linear = LinearResampler();
        for (int i = 0; i < kVoices; ++i)
        {
            alSourcei(sources[i], AL_BUFFER, static_cast<ALint>(buffer));
            alSourcei(sources[i], AL_LOOPING, AL_TRUE);
            // Chosen explicitly, so the result does not depend on the library's default resampler.
            alSourcei(sources[i], AL_SOURCE_RESAMPLER_SOFT, linear);
            alSourcef(sources[i], AL_PITCH, PitchOf(i));
            Place(i, 5.0f);
        }
        alSourcePlayv(kVoices, sources.data());
    }
    ~TheirVoices()
    {
        // A context should not be current while it is destroyed, and the device can be closed only
        // after its context is gone.
        alcMakeContextCurrent(nullptr);
        alcDestroyContext(context);
        alcCloseDevice(device);
    }

    void Place(int voice, float radius) const
    {
        const platform::Point3 place = PlaceOf(voice, radius);
        alSource3f(sources[voice], AL_POSITION, place.x, place.y, place.z);
    }
    void Render() { render(device, samples.data(), kFrames); }

private:
    template <typename T> static T Function(const char* name)
    {
        return reinterpret_cast<T>(alcGetProcAddress(nullptr, name));
    }
    static ALint LinearResampler()
    {
        const auto name = reinterpret_cast<LPALGETSTRINGISOFT>(alGetProcAddress("alGetStringiSOFT"));
        // The index of a resampler is not fixed, so it is looked up by name. If there is none
        // called Linear, the default is used.
        for (ALint i = 0; i < alGetInteger(AL_NUM_RESAMPLERS_SOFT); ++i)
            if (std::string_view(name(AL_RESAMPLER_NAME_SOFT, i)) == "Linear")
                return i;
        return alGetInteger(AL_DEFAULT_RESAMPLER_SOFT);
    }

    ALCdevice* device;
    ALCcontext* context;
    LPALCRENDERSAMPLESSOFT render;
    ALuint buffer = 0;
    std::vector<ALuint> sources;
    // Left and right alternate, so a block needs 1024 values.
    std::vector<float> samples = std::vector<float>(2 * kFrames);
};

BenchRow::Sides Mix()
{
    auto ours = std::make_shared<OurVoices>();
    auto theirs = std::make_shared<TheirVoices>();
    return {[ours] { ours->Render(); }, [theirs] { theirs->Render(); }};
}

// Spins for as long as a block lasts, 512 / 44,100 s or about 11,609 us. It does not sleep, since
// a sleep may end much later than asked.
void WaitForSound()
{
    using Clock = std::chrono::steady_clock;
    const auto end = Clock::now() + std::chrono::microseconds(kFrames * 1000000ll / kRate);
    while (Clock::now() < end)
    {
    }
}

BenchRow::Sides MixWithReverb()
{
    auto taps = std::make_shared<SoftwareReverb>(kRate);
    // The mixer gets only a plain pointer to the reverb. The lambda therefore holds both objects.
    auto ours = std::make_shared<OurVoices>(taps.get());
    taps->Choose(SoftwareReverb::WIDE, false);
    return {[taps, ours] { ours->Render(); }, WaitForSound};
}

// A frame of the game in which all sounds have moved.
BenchRow::Sides PlaceAll()
{
    auto ours = std::make_shared<OurVoices>();
    auto theirs = std::make_shared<TheirVoices>();
    auto radius = std::make_shared<float>(5.0f);
    // Moves the radius on a little each time, so that every voice has a new place. The other side
    // reads the same radius and does not change it.
    const auto placeOurs = [ours, radius]
    {
        *radius += 0.001f;
        for (int i = 0; i < kVoices; ++i)
            ours->mixer.Place(ours->channels[i], PlaceOf(i, *radius), {});
        ours->mixer.Update();
    };
    const auto placeTheirs = [theirs, radius]
    {
        // Changes made between these two calls can be applied together instead of one by one.
        alcSuspendContext(alcGetCurrentContext());
        for (int i = 0; i < kVoices; ++i)
            theirs->Place(i, *radius);
        alcProcessContext(alcGetCurrentContext());
    };
    return {placeOurs, placeTheirs};
}

const BenchRegistration mix({"mix-64", Mix});
// Its yardstick is one per cent of the sound's duration.
const BenchRegistration reverb({"mix-64-with-reverb", MixWithReverb, nullptr, [] { return 100.0; }});
const BenchRegistration place({"place-64", PlaceAll});
} // namespace
