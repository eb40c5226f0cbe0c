#include "synth/drums.h"

#include "synth/filter.h"
#include "synth/noises.h"

#include <cmath>
#include <numbers>

namespace
{
constexpr float kTurn = 2.0f * std::numbers::pi_v<float>;

float Fade(float seconds, float time)
{
    return std::exp(-time / seconds);
}

// A drum skin: its pitch falls as it settles.
struct Skin
{
    float hertz;   // at rest
    float rise;    // how much higher it starts
    float settles; // s
    float fades;   // s
};

void AddSkin(Wave& wave, const Skin& skin, float loudness)
{
    float phase = 0.0f;
    for (size_t i = 0; i < wave.size(); ++i)
    {
        const float time = static_cast<float>(i) / kRate;
        phase += skin.hertz * (1.0f + skin.rise * Fade(skin.settles, time)) / kRate;
        wave[i] += loudness * Fade(skin.fades, time) * std::sin(kTurn * phase);
    }
}

void AddHiss(Wave& wave, Wave hiss, float loudness, float fades)
{
    for (size_t i = 0; i < wave.size(); ++i)
        wave[i] += loudness * Fade(fades, static_cast<float>(i) / kRate) * hiss[i];
}

Wave Hiss(size_t frames, float lowest, float highest, Noise& noise)
{
    Wave hiss(frames);
    for (float& sample : hiss)
        sample = noise.Next();
    Apply(hiss, {Filter::HighPass(lowest), Filter::LowPass(highest)});
    return hiss;
}
} // namespace

Wave Kick(float strength)
{
    Wave wave(FramesIn(0.4));
    AddSkin(wave, {54.0f, 2.4f, 0.018f, 0.07f}, 1.0f);
    Noise beater(7);
    AddHiss(wave, Hiss(wave.size(), 1200.0f, 7000.0f, beater), 0.9f * strength, 0.004f);
    Saturate(wave, 1.8f);
    for (float& sample : wave)
        sample *= strength;
    return wave;
}

Wave Thump(float hertz, float seconds)
{
    Wave wave(FramesIn(seconds));
    AddSkin(wave, {hertz, 1.2f, 0.03f, seconds / 5.0f}, 1.0f);
    return wave;
}

Wave Strike(std::initializer_list<Ring> rings, float seconds)
{
    Wave wave(FramesIn(seconds));
    for (const Ring& ring : rings)
        for (size_t i = 0; i < wave.size(); ++i)
        {
            const float time = static_cast<float>(i) / kRate;
            wave[i] +=
                ring.loudness * std::pow(0.001f, time / ring.seconds) * std::sin(kTurn * ring.hertz * time);
        }
    return wave;
}
