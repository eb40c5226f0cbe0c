// Tyres on all kinds of ground, the body above them, and the wind of a fast car.
// data/sound/surface_sounds.ked and chassis_sounds.ked say when each is heard.
#include "builder/data_set.h"
#include "synth/drums.h"
#include "synth/filter.h"
#include "synth/noises.h"
#include "synth/studio.h"
#include "writers/wav_writer.h"

#include <cmath>
#include <initializer_list>
#include <numbers>

namespace
{
constexpr float kTurn = 2 * std::numbers::pi_v<float>;
constexpr float kLoop = 2.4f; // seconds

// Hiss between two pitches, without a seam.
Wave Rush(std::initializer_list<Filter> filters, Noise& noise)
{
    Part part(kLoop);
    part.Add(Hiss(kLoop, noise), 0);
    part.Process([&](Wave& wave) { Apply(wave, filters); });
    return part.GetWave();
}

// What comes down or breaks all the time, with its end going on at the begin.
Wave Crackle(const Knock& knock, int perSecond, Noise& noise)
{
    Part part(kLoop);
    for (int i = 0; i < static_cast<int>(kLoop * static_cast<float>(perSecond)); ++i)
    {
        const float force = noise.Next();
        part.Add(Strike(knock, noise), kLoop * (0.5f + 0.5f * noise.Next()), force * force);
    }
    return part.GetWave();
}

Wave Mix(Wave first, const Wave& second, float gain)
{
    Add(first, second, 0, gain);
    return first;
}

Wave RoadRoll(Noise& noise)
{
    return Rush({Filter::HighPass(90), Filter::LowPass(900), Filter::Peak(600, 1, 4)}, noise);
}

// Four tyres that sing, none of them quite in tune, and all of them trembling.
Wave RoadSlide(Noise& noise)
{
    constexpr float kPitch = 760;
    struct Tyre
    {
        int wander, second, tremble; // periods in the loop
        float start;
    };
    constexpr Tyre kTyres[] = {{1, 5, 12, 0.0f}, {2, 3, 14, 1.7f}, {3, 4, 16, 3.1f}, {2, 7, 17, 4.4f}};
    Part part(kLoop);
    for (const Tyre& tyre : kTyres)
    {
        Wave wave(FramesIn(kLoop));
        // Whole periods of the tone too: the wandering adds up to nothing over the loop.
        const float periods = std::round(kLoop * kPitch * (1 + 0.013f * std::sin(5 * tyre.start)));
        for (size_t i = 0; i < wave.size(); ++i)
        {
            const float part = static_cast<float>(i) / static_cast<float>(wave.size());
            const auto wander = [&](int times, float depth)
            {
                const auto count = static_cast<float>(times);
                return depth * kLoop * kPitch / (kTurn * count) * std::cos(kTurn * count * part + tyre.start);
            };
            const float phase = periods * part + wander(tyre.wander, 0.02f) + wander(tyre.second, 0.012f);
            const float slanted = 2 * (phase - std::floor(phase)) - 1;
            wave[i] = slanted * (0.75f + 0.25f * std::sin(kTurn * static_cast<float>(tyre.tremble) * part));
        }
        part.Add(wave, 0, 0.25f);
    }
    part.Add(Rush({Filter::HighPass(500), Filter::LowPass(2600)}, noise), 0, 0.8f);
    part.Process([](Wave& wave) { Apply(wave, {Filter::HighPass(300), Filter::LowPass(3800)}); });
    return part.GetWave();
}

Wave Grass(int crackles, Noise& noise)
{
    const Wave soft = Rush({Filter::HighPass(60), Filter::LowPass(420)}, noise);
    return Mix(soft, Crackle({1800, 6000, 0.008f, 1.0f}, crackles, noise), 0.15f);
}
Wave GrassRoll(Noise& noise)
{
    return Grass(300, noise);
}
Wave GrassSlide(Noise& noise)
{
    return Grass(600, noise);
}

constexpr Knock kPebble{700, 4200, 0.02f, 0.4f};
Wave EarthRoll(Noise& noise)
{
    return Crackle(kPebble, 260, noise);
}
Wave EarthSlide(Noise& noise)
{
    const Wave rush = Rush({Filter::HighPass(200), Filter::LowPass(800)}, noise);
    return Mix(Crackle(kPebble, 520, noise), rush, 0.7f);
}

Wave Hum(Noise& noise)
{
    return Rush({Filter::HighPass(40), Filter::LowPass(120), Filter::LowPass(120)}, noise);
}
Wave UnderWater(Noise& noise)
{
    return Rush({Filter::HighPass(50), Filter::LowPass(400), Filter::Peak(180, 1, 5)}, noise);
}

Wave Splash(Noise& noise)
{
    Wave wave;
    for (const auto& [at, seconds, pitch] :
         {std::array{0.0f, 0.5f, 1400.0f}, std::array{0.12f, 0.9f, 3200.0f}})
    {
        Wave burst = Hiss(seconds, noise);
        Apply(burst, {Filter::HighPass(180), Filter::LowPass(pitch)});
        Shape(burst, 0.02f);
        Add(wave, burst, at);
    }
    // Bubbles rise in pitch.
    for (int i = 0; i < 14; ++i)
    {
        Wave blip(FramesIn(0.05));
        const float hertz = 800 + 350 * noise.Next();
        for (size_t k = 0; k < blip.size(); ++k)
        {
            const float time = static_cast<float>(k) / kRate;
            blip[k] = std::sin(kTurn * hertz * time * (1 + 6 * time));
        }
        Shape(blip, 0.005f);
        Add(wave, blip, 0.45 + 0.3 * noise.Next(), 0.25f);
    }
    return wave;
}

// A tyre meets an edge.
Wave TyreThump(float hertz, Noise& noise)
{
    Wave wave = Thump(hertz, 0.16f);
    Add(wave, Scrape(0.03f, 150, 1200, noise), 0, 0.8f);
    return wave;
}

// Hiss whose band sweeps up and down as it passes.
Wave Gust(float seconds, float highest, Noise& noise)
{
    Wave wave = Hiss(seconds, noise), out(wave.size());
    float low = 0, band = 0; // a filter that may change its pitch in each frame
    for (size_t i = 0; i < wave.size(); ++i)
    {
        const float swell = std::sin(0.5f * kTurn * static_cast<float>(i) / static_cast<float>(wave.size()));
        const float f = 2 * std::sin(kTurn / 2 * (180 + (highest - 180) * swell * swell) / kRate);
        low += f * band;
        band += f * (wave[i] - low - 0.8f * band);
        out[i] = swell * swell * band;
    }
    return out;
}
} // namespace

void MakeFiles(DataSet& files)
{
    const auto addFile = [&files](const std::string& name, const Sound& sound)
    { files.Add("data/sound/" + name + ".wav", WriteWav(sound)); };
    const struct
    {
        const char* name;
        Wave (*make)(Noise&);
        float loudness;
    } loops[] = {{"road_roll", RoadRoll, 0.11f},
                 {"road_slide", RoadSlide, 0.17f},
                 {"grass_roll", GrassRoll, 0.14f},
                 {"grass_slide", GrassSlide, 0.19f},
                 {"earth_roll", EarthRoll, 0.12f},
                 {"earth_slide", EarthSlide, 0.18f},
                 {"hum", Hum, 0.25f},
                 {"under_water", UnderWater, 0.2f}};
    for (const auto& loop : loops)
    {
        Noise noise(11);
        addFile(std::string("tyres/") + loop.name, FinishLoop(loop.make(noise), loop.loudness));
    }

    Noise noise(12);
    addFile("tyres/splash", Finish(Splash(noise), 0.8f));
    int number = 0;
    for (const float hertz : {58.0f, 70.0f, 84.0f})
        addFile("tyres/thump_" + std::to_string(++number), Finish(TyreThump(hertz, noise), 0.7f));
    for (int i = 1; i <= 2; ++i)
    {
        addFile("tyres/stone_" + std::to_string(i), Finish(Strike({1500, 4500, 0.05f, 0.4f}, noise), 0.5f));
        Wave knock = Thump(95.0f + 15.0f * static_cast<float>(i), 0.07f);
        Add(knock, Scrape(0.02f, 300, 2200, noise), 0, 0.7f);
        addFile("tyres/kerb_" + std::to_string(i), Finish(knock, 0.6f));
    }
    for (int i = 1; i <= 4; ++i)
    {
        const auto speed = static_cast<float>(i);
        addFile("impact/reverb_wind_" + std::to_string(i),
                Finish(Gust(0.3f + 0.2f * speed, 600 + 450 * speed, noise), 0.3f + 0.1f * speed));
    }
}
