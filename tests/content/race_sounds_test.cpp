// Races as they are heard. What the mixer played lies in pictures/ as WAV files, for whoever wants
// to listen.
#include "audio/arena_sounds.h"
#include "audio/car_sounds.h"
#include "audio/collision_sounds.h"
#include "audio/sound_system.h"
#include "race/race_sounds.h"
#include "race_run.h"
#include "support/database.h"
#include "support/heard.h"
#include "vehicle/car.h"
#include "world/race_track.h"
#include "writers/wav_writer.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <optional>

namespace
{
constexpr int kPictureMs = 20, kFrames = 882; // of sound

// Everything that was played, and how loud it was from picture to picture.
class Recording
{
public:
    void Listen()
    {
        SoundSystem::Update();
        Heard(::Listen(SoundSystem::GetMixer(), kFrames));
    }
    void Save(const std::string& name) const
    {
        std::filesystem::create_directories("pictures");
        const Bytes wav = WriteWav(sound_);
        std::ofstream("pictures/" + name + ".wav", std::ios::binary)
            .write(reinterpret_cast<const char*>(wav.data()), static_cast<std::streamsize>(wav.size()));
    }
    size_t Pictures() const { return loudness_.size(); }
    // Of the pictures from one to before the other, as a share of full scale.
    float Loudness(size_t from, size_t to) const
    {
        float power = 0.0f;
        for (size_t i = from; i < to; ++i)
            power += loudness_[i] * loudness_[i];
        return std::sqrt(power / static_cast<float>(to - from));
    }
    float Peak() const { return PeakOf(sound_.samples); }
    const std::vector<float>& Left() const { return left_; }

private:
    void Heard(const ::Heard& heard)
    {
        float power = 0.0f;
        for (size_t i = 0; i < heard.left.size(); ++i)
        {
            power += heard.left[i] * heard.left[i] + heard.right[i] * heard.right[i];
            sound_.samples.push_back(heard.left[i]);
            sound_.samples.push_back(heard.right[i]);
            left_.push_back(heard.left[i]);
        }
        loudness_.push_back(std::sqrt(power / (2.0f * static_cast<float>(heard.left.size()))));
    }

    Sound sound_{44100, 2, {}};
    std::vector<float> left_, loudness_;
};

class RaceSoundsTest : public testing::Test
{
protected:
    RaceSoundsTest()
    {
        SoundSystem::Init(platform::OUTPUT_MANUAL, 0, platform::SPEAKERS_STEREO, 44100, false);
        SoundSystem::GetMixer().SetEffectsVolume(204); // the usual setting
    }
    ~RaceSoundsTest() override { SoundSystem::Shutdown(); }

    RaceWorld world_;
};

// How strong a tone is, as a share of full scale.
float ToneOf(const std::vector<float>& wave, size_t from, size_t count, float hertz)
{
    double re = 0.0, im = 0.0;
    for (size_t i = 0; i < count; ++i)
    {
        const double angle = 2.0 * std::numbers::pi * hertz * static_cast<double>(i) / 44100.0;
        const double window = 1.0 - std::cos(2.0 * std::numbers::pi * static_cast<double>(i) / count);
        re += window * wave[from + i] * std::cos(angle);
        im += window * wave[from + i] * std::sin(angle);
    }
    return static_cast<float>(2.0 * std::hypot(re, im) / static_cast<double>(count));
}

// Four cylinders idle, pull through four gears, lift, and cough when they are broken.
TEST_F(RaceSoundsTest, AnEnginePullsThroughItsGears)
{
    const RaceSounds sounds(false);
    EngineSound engine;
    engine.Load("Data.Parts.EngineSounds.Four", false);
    SoundSystem::LoadSampleBank();
    engine.Start();
    SoundSystem::SetListener({}, {0, 0, 5}, {}); // he drives it

    Recording recording;
    const auto run = [&](float seconds, float fromRpm, float toRpm, float throttle)
    {
        const int pictures = static_cast<int>(seconds * 50);
        for (int i = 0; i < pictures; ++i)
        {
            engine.input.front = {0, 0, 5};
            engine.input.velocity = {0, 0, 5};
            engine.input.rpm = Lerp(fromRpm, toRpm, static_cast<float>(i) / static_cast<float>(pictures));
            engine.input.throttle = throttle;
            engine.Update(kPictureMs);
            recording.Listen();
        }
    };
    run(2, 900, 900, 0);
    const size_t idle = recording.Pictures();
    std::vector<size_t> starts;
    for (int gear = 1; gear <= 4; ++gear)
    {
        engine.input.gear = gear;
        if (gear > 1)
            engine.PlayGearShift();
        starts.push_back(recording.Pictures());
        run(1.2f * static_cast<float>(gear), gear == 1 ? 1500 : 4800, 7200, 1);
    }
    const size_t lifted = recording.Pictures();
    run(1.5f, 7200, 5000, 0);
    run(2, 4000, 4000, 1);
    const size_t steady = recording.Pictures();
    engine.SetDamaged();
    run(4, 4000, 4000, 1);
    recording.Save("pull");

    const auto decibels = [&](float a, float b) { return 20 * std::log10(a / b); };
    const float pull = recording.Loudness(lifted - 100, lifted);
    std::printf("idle %.1f dB, gears", decibels(recording.Loudness(50, idle), pull));
    float least = 100, most = -100;
    for (size_t i = starts[0] + 40; i + 10 < lifted; i += 10)
    {
        const float level = decibels(recording.Loudness(i, i + 10), pull);
        std::printf(" %.1f", level);
        least = std::min(least, level);
        most = std::max(most, level);
    }
    std::printf(", lifted %.1f, peak %.2f\n", decibels(recording.Loudness(lifted + 30, lifted + 75), pull),
                recording.Peak());
    EXPECT_LT(most - least, 6.0f) << "no gear is much louder than another";
    EXPECT_LT(decibels(recording.Loudness(50, idle), pull), -3.0f);
    EXPECT_LT(recording.Peak(), 0.9f);

    // At 4000 rpm four cylinders fire 133.3 times a second.
    const size_t from = (steady - 50) * kFrames;
    const float firing = ToneOf(recording.Left(), from, 44100, 4000 / 30.0f);
    for (const float other : {120.0f, 150.0f, 185.0f})
        EXPECT_GT(firing, 3 * ToneOf(recording.Left(), from, 44100, other)) << other;
}

struct RaceRecording : Recording
{
    // Listens to a whole race, two steps in each picture.
    void Record(RaceRun& run, float seconds)
    {
        for (int picture = 0; picture < static_cast<int>(seconds * 50); ++picture)
        {
            run.Step();
            run.Step();
            run.Session().UpdateAudio(kPictureMs);
            Listen();
        }
    }
};

TEST_F(RaceSoundsTest, EightCarsDriveIntoTheFirstBend)
{
    RaceSounds sounds(false);
    RaceRun run({.level = 1});
    sounds.LoadSamples(*run.Session().GetTrack());
    run.Session().ResetSounds();
    RaceRecording recording;
    recording.Record(run, 40);
    recording.Save("race");
    for (size_t i = 0; i + 25 <= recording.Pictures(); i += 25)
        std::printf("%.3f ", recording.Loudness(i, i + 25));
    std::printf("peak %.2f\n", recording.Peak());
    EXPECT_GT(recording.Loudness(300, 600), 0.03f);
    EXPECT_LT(recording.Peak(), 1.0f);
}
} // namespace
