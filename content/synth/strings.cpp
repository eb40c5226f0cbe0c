#include "synth/strings.h"

#include "synth/filter.h"

#include <algorithm>
#include <cmath>

namespace
{
constexpr int kOversampling = 4;

// Bends the wave like a valve does: softly, and more on one side.
float Valve(float x)
{
    constexpr float kBias = 0.25f;
    x = std::clamp(x + kBias, -3.0f, 3.0f);
    const float bent = x * (27.0f + x * x) / (27.0f + 9.0f * x * x);
    return bent - 0.245f;
}

// Distortion makes overtones without end. At a higher rate they stay away from what is
// heard, instead of being folded back into it as a rasp.
void Distort(Wave& wave, float drive)
{
    constexpr int kFast = kRate * kOversampling;
    Filter up1 = Filter::LowPass(17000.0f, 0.54f, kFast), up2 = Filter::LowPass(17000.0f, 1.31f, kFast);
    Filter down1 = up1, down2 = up2;
    for (float& sample : wave)
    {
        float out = 0.0f;
        for (int i = 0; i < kOversampling; ++i)
        {
            const float in = i == 0 ? sample * kOversampling : 0.0f;
            const float smooth = up2.Next(up1.Next(in));
            out = down2.Next(down1.Next(Valve(Valve(smooth * drive) * 3.0f)));
        }
        sample = out;
    }
}
} // namespace

// A delay line as long as one swing, whose contents go round and lose a little each time.
Wave PluckString(const Pluck& pluck, Noise& noise)
{
    const float period = kRate / pluck.hertz;
    const float damping = 0.5f * (1.0f - pluck.brightness); // of the loop's filter, and its delay
    const int length = static_cast<int>(period - damping - 0.1f);
    const float fraction = period - damping - static_cast<float>(length);
    const float allpass = (1.0f - fraction) / (1.0f + fraction);
    const float loss = std::pow(0.001f, 1.0f / (pluck.ringSeconds * pluck.hertz));

    // The pick pulls the string aside at a sixth of its length.
    std::vector<float> line(length);
    Filter pick = Filter::LowPass(1500.0f + 6000.0f * pluck.brightness);
    for (float& place : line)
        place = pick.Next(noise.Next());
    const std::vector<float> pulled = line;
    const int sixth = std::max(length / 6, 1);
    for (int i = 0; i < length; ++i)
        line[i] = pluck.strength * (pulled[i] - pulled[(i + length - sixth) % length]);

    Wave wave(FramesIn(pluck.seconds));
    float lastOut = 0.0f, lastIn = 0.0f, lastFiltered = 0.0f;
    for (size_t i = 0; i < wave.size(); ++i)
    {
        float& place = line[i % length];
        wave[i] = place;
        const float filtered = loss * ((1.0f - damping) * place + damping * lastFiltered);
        lastFiltered = place;
        const float out = allpass * (filtered - lastOut) + lastIn;
        lastIn = filtered;
        lastOut = out;
        place = out;
    }

    // The finger that ends the note needs a moment.
    const size_t release = std::min<size_t>(FramesIn(0.012), wave.size());
    for (size_t i = 0; i < release; ++i)
        wave[wave.size() - 1 - i] *= static_cast<float>(i) / static_cast<float>(release);
    return wave;
}

Wave PalmMute(float hertz, float strength, Noise& noise)
{
    return PluckString({hertz, 0.22f, 0.28f, 0.25f, 1.25f * strength}, noise);
}

void PlayThroughAmp(Wave& guitar, float drive)
{
    // Without its lowest notes the distortion stays tight.
    Apply(guitar, {Filter::HighPass(130.0f), Filter::Peak(900.0f, 0.6f, 5.0f)});
    Distort(guitar, drive);
    Apply(guitar,
          {Filter::HighPass(85.0f), Filter::Peak(120.0f, 1.0f, 3.0f), Filter::Peak(450.0f, 0.9f, -1.5f),
           Filter::Peak(2200.0f, 0.8f, -1.0f), Filter::LowPass(3900.0f, 0.8f), Filter::LowPass(5600.0f)});
}

void PlayThroughBassAmp(Wave& bass)
{
    Wave clean = bass;
    Apply(clean, {Filter::LowPass(420.0f), Filter::HighPass(38.0f), Filter::Peak(95.0f, 0.8f, 3.0f)});
    Apply(bass, {Filter::HighPass(220.0f)});
    Distort(bass, 1.6f);
    Apply(bass, {Filter::LowPass(1900.0f)});
    for (size_t i = 0; i < bass.size(); ++i)
        bass[i] = 1.3f * clean[i] + 0.4f * bass[i];
}
