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

// A skin: its tone falls while it comes to rest.
struct Skin
{
    float hertz;   // at rest
    float rise;    // how much higher it begins
    float settles; // seconds
    float fades;   // seconds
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

// Six square waves that fit nowhere: what a sheet of bronze does.
Wave Bronze(size_t frames, float lowest, Noise& noise)
{
    constexpr float kTones[] = {821.2f, 1217.6f, 1437.6f, 1478.4f, 2090.8f, 2160.0f};
    Wave wave(frames);
    for (size_t i = 0; i < frames; ++i)
    {
        float sum = 0.0f;
        for (const float hertz : kTones)
        {
            const float turns = hertz * static_cast<float>(i) / kRate;
            sum += turns - std::floor(turns) < 0.5f ? 0.12f : -0.12f;
        }
        wave[i] = sum + 0.45f * noise.Next();
    }
    Apply(wave, {Filter::HighPass(lowest, 0.9f), Filter::HighPass(lowest * 0.7f), Filter::LowPass(15000.0f)});
    return wave;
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

Wave Snare(float strength, Noise& noise)
{
    Wave wave(FramesIn(0.45));
    AddSkin(wave, {188.0f, 0.35f, 0.012f, 0.055f}, 0.75f);
    AddSkin(wave, {334.0f, 0.2f, 0.01f, 0.035f}, 0.35f);
    AddHiss(wave, Hiss(wave.size(), 1400.0f, 10500.0f, noise), 0.55f + 0.25f * strength, 0.075f);
    AddHiss(wave, Hiss(wave.size(), 3000.0f, 14000.0f, noise), 0.8f * strength, 0.006f);
    Saturate(wave, 1.5f);
    for (float& sample : wave)
        sample *= strength;
    return wave;
}

Wave Tom(float hertz, float strength, Noise& noise)
{
    Wave wave(FramesIn(0.6));
    AddSkin(wave, {hertz, 0.6f, 0.035f, 0.14f}, 0.9f);
    AddSkin(wave, {hertz * 1.59f, 0.3f, 0.03f, 0.06f}, 0.25f);
    AddHiss(wave, Hiss(wave.size(), 800.0f, 5000.0f, noise), 0.5f, 0.008f);
    Saturate(wave, 1.4f);
    for (float& sample : wave)
        sample *= strength;
    return wave;
}

Wave HiHat(float strength, float seconds, Noise& noise)
{
    Wave wave(FramesIn(std::min(seconds * 5.0f, 1.2f)));
    AddHiss(wave, Bronze(wave.size(), 7200.0f, noise), 1.6f * strength, seconds);
    return wave;
}

Wave Crash(float strength, Noise& noise)
{
    Wave wave(FramesIn(2.6));
    AddHiss(wave, Bronze(wave.size(), 3200.0f, noise), 0.9f, 0.55f);
    AddHiss(wave, Hiss(wave.size(), 2000.0f, 9000.0f, noise), 0.8f, 0.05f);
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
