// The menus' sounds: workshop tools and an old gear lever. Also the countdown of a race.
#include "builder/data_set.h"
#include "synth/filter.h"
#include "synth/noises.h"
#include "writers/wav_writer.h"

#include <cmath>

namespace
{
Wave Move(Noise& noise)
{
    return Tooth(1.0f, noise);
}

// A gear lever clicking into place.
Wave Select(Noise& noise)
{
    Wave wave;
    Add(wave, Tooth(0.8f, noise), 0.0, 0.7f);
    Add(wave, Clunk(1.0f, noise), 0.045);
    Add(wave, Bell(1319, 0.35f), 0.05, 0.12f);
    return wave;
}

// The same in reverse, and lower.
Wave Back(Noise& noise)
{
    Wave wave;
    Add(wave, Clunk(0.8f, noise), 0.0, 0.9f);
    Add(wave, Tooth(0.6f, noise), 0.06, 0.6f);
    return wave;
}

// A starter motor that turns the engine twice and gives up.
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
            turn[i] = (0.6f * cog + 0.25f * noise.Next()) * std::sin(kTurn / 2 * std::sqrt(part));
        }
        Apply(turn, {Filter::LowPass(1400.0f, 1.2f), Filter::HighPass(70.0f)});
        Add(wave, turn, at);
    }
    return wave;
}

// A bonus card lighting up.
Wave Card(Noise& noise)
{
    Wave wave;
    Add(wave, Scrape(0.05f, 4000, 14000, noise), 0.0, 0.5f);
    Add(wave, Bell(987.8f, 0.5f), 0.0, 0.7f);
    Add(wave, Bell(1318.5f, 0.9f), 0.08);
    return wave;
}

// Turning a page of an oily manual.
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
            (dark * (1.0f - part) * 2.0f + 0.35f * (hiss - dark) * part) * std::sin(kTurn / 2 * part * part);
    }
    Apply(page, {Filter::LowPass(7500.0f)});
    Add(wave, page, 0.0);
    Add(wave, Clunk(1.3f, noise), 0.25, 0.35f);
    return wave;
}

// The countdown: a beep every second, then a longer one, a fifth higher, for go. They must cut through the
// noise of eight engines.
Wave Beep(float hertz, float seconds)
{
    Wave wave = Bell(hertz, seconds);
    Saturate(wave, 3);
    return wave;
}
Wave Count(Noise&)
{
    return Beep(880, 0.25f);
}
Wave Go(Noise&)
{
    return Beep(1319, 0.8f);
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
                  {"error", Error, 0.7f}, {"card", Card, 0.8f},      {"tutorial", TutorialScreen, 0.8f},
                  {"count", Count, 0.5f}, {"go", Go, 0.5f}};
    for (const auto& sound : sounds)
    {
        Noise noise(5);
        files.Add(std::string("data/sound/menu/") + sound.name + ".wav",
                  WriteWav(Finish(sound.make(noise), sound.peak)));
    }
}
