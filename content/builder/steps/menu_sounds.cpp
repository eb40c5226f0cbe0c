// What the menus sound like: a workshop's tools, and the lever of an old gearbox.
#include "builder/data_set.h"
#include "synth/drums.h"
#include "synth/filter.h"
#include "synth/strings.h"
#include "writers/wav_writer.h"

#include <algorithm>
#include <cmath>

namespace
{
void Add(Wave& wave, const Wave& sound, double at, float gain = 1.0f)
{
    const size_t start = FramesIn(at);
    wave.resize(std::max(wave.size(), start + sound.size()));
    for (size_t i = 0; i < sound.size(); ++i)
        wave[start + i] += gain * sound[i];
}

// A puff of hiss between two pitches.
Wave Scrape(float seconds, float lowest, float highest, Noise& noise)
{
    Wave wave(FramesIn(seconds));
    for (size_t i = 0; i < wave.size(); ++i)
        wave[i] = noise.Next() * std::exp(-5.0f * static_cast<float>(i) / static_cast<float>(wave.size()));
    Apply(wave, {Filter::HighPass(lowest), Filter::LowPass(highest)});
    return wave;
}

// One tooth of a ratchet.
Wave Tooth(float pitch, Noise& noise)
{
    Wave wave = Strike({{2140 * pitch, 0.5f, 0.05f},
                        {3380 * pitch, 0.4f, 0.035f},
                        {5230 * pitch, 0.3f, 0.025f},
                        {310 * pitch, 0.5f, 0.04f}},
                       0.08f);
    Add(wave, Scrape(0.006f, 2500, 12000, noise), 0.0, 0.9f);
    return wave;
}

// Steel that falls into its place, with some weight behind it.
Wave Clunk(float pitch, Noise& noise)
{
    Wave wave = Strike({{121 * pitch, 0.8f, 0.14f},
                        {214 * pitch, 0.6f, 0.12f},
                        {612 * pitch, 0.42f, 0.16f},
                        {1187 * pitch, 0.36f, 0.13f},
                        {1853 * pitch, 0.26f, 0.10f},
                        {2911 * pitch, 0.20f, 0.07f}},
                       0.3f);
    Add(wave, Scrape(0.02f, 700, 6000, noise), 0.0, 0.9f);
    return wave;
}

Wave Bell(float hertz, float seconds)
{
    return Strike({{hertz, 0.5f, seconds},
                   {hertz * 2.003f, 0.3f, seconds * 0.7f},
                   {hertz * 3.01f, 0.18f, seconds * 0.5f},
                   {hertz * 4.23f, 0.12f, seconds * 0.3f},
                   {hertz * 5.43f, 0.08f, seconds * 0.2f}},
                  seconds);
}

Wave Move(Noise& noise)
{
    return Tooth(1.0f, noise);
}

// The lever leaves one gear and finds the next.
Wave Select(Noise& noise)
{
    Wave wave;
    Add(wave, Tooth(0.8f, noise), 0.0, 0.7f);
    Add(wave, Clunk(1.0f, noise), 0.045);
    Add(wave, Bell(1319, 0.35f), 0.05, 0.12f);
    return wave;
}

// The same way back, lower.
Wave Back(Noise& noise)
{
    Wave wave;
    Add(wave, Clunk(0.8f, noise), 0.0, 0.9f);
    Add(wave, Tooth(0.6f, noise), 0.06, 0.6f);
    return wave;
}

// A starter that turns the engine twice, and gives up.
Wave Error(Noise& noise)
{
    Wave wave;
    for (const auto& [at, hertz] : {std::pair{0.0, 92.5f}, std::pair{0.13, 77.8f}})
    {
        Wave turn(FramesIn(0.1));
        float phase = 0.0f;
        for (size_t i = 0; i < turn.size(); ++i)
        {
            const float part = static_cast<float>(i) / static_cast<float>(turn.size());
            phase = std::fmod(phase + hertz * (1.0f - 0.12f * part) / kRate, 1.0f);
            const float cog = phase < 0.5f ? 1.0f : -1.0f;
            turn[i] = (0.6f * cog + 0.25f * noise.Next()) * std::sin(3.1416f * std::sqrt(part));
        }
        Apply(turn, {Filter::LowPass(1400.0f, 1.2f), Filter::HighPass(70.0f)});
        Add(wave, turn, at);
    }
    return wave;
}

// A bonus card begins to glow.
Wave Card(Noise& noise)
{
    Wave wave;
    Add(wave, Scrape(0.05f, 4000, 14000, noise), 0.0, 0.5f);
    Add(wave, Bell(987.8f, 0.5f), 0.0, 0.7f);
    Add(wave, Bell(1318.5f, 0.9f), 0.08);
    return wave;
}

// A page is turned over, oily fingers and all.
Wave TutorialScreen(Noise& noise)
{
    Wave wave;
    Wave page(FramesIn(0.28));
    Filter low = Filter::LowPass(900.0f), high = Filter::HighPass(350.0f);
    for (size_t i = 0; i < page.size(); ++i)
    {
        const float part = static_cast<float>(i) / static_cast<float>(page.size());
        const float hiss = noise.Next();
        const float dark = high.Next(low.Next(hiss));
        page[i] =
            (dark * (1.0f - part) * 2.0f + 0.35f * (hiss - dark) * part) * std::sin(3.1416f * part * part);
    }
    Apply(page, {Filter::LowPass(7500.0f)});
    Add(wave, page, 0.0);
    Add(wave, Clunk(1.3f, noise), 0.25, 0.35f);
    return wave;
}

// All end in silence, and none is louder than `peak`.
Bytes Finish(Wave wave, float peak)
{
    Apply(wave, {Filter::HighPass(45.0f)});
    const size_t release = FramesIn(0.01);
    float loudest = 1e-6f;
    for (size_t i = 0; i < wave.size(); ++i)
    {
        wave[i] *= std::min(1.0f, static_cast<float>(wave.size() - 1 - i) / static_cast<float>(release));
        loudest = std::max(loudest, std::abs(wave[i]));
    }
    for (float& sample : wave)
        sample *= peak / loudest;
    return WriteWav({kRate, 1, std::move(wave)});
}
} // namespace

void MakeFiles(DataSet& files)
{
    const struct
    {
        const char* name;
        Wave (*make)(Noise&);
        float peak;
    } sounds[] = {{"move", Move, 0.55f},  {"select", Select, 0.95f}, {"back", Back, 0.8f},
                  {"error", Error, 0.7f}, {"card", Card, 0.8f},      {"tutorial", TutorialScreen, 0.8f}};
    for (const auto& sound : sounds)
    {
        Noise noise(5);
        files.Add(std::string("data/sound/menu/") + sound.name + ".wav",
                  Finish(sound.make(noise), sound.peak));
    }
}
