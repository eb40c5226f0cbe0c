#pragma once

#include "platform/mixer.h"
#include "writers/sound.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

// Output of a mixer without a device.
struct Heard
{
    std::vector<float> left, right;
};

inline Heard Listen(platform::Mixer& mixer, size_t frames)
{
    mixer.Update();
    Heard heard{std::vector<float>(frames), std::vector<float>(frames)};
    mixer.Render(heard.left, heard.right);
    return heard;
}

inline Sound Sine(float hertz, size_t frames, int channels = 1, float level = 0.5f, int rate = 44100)
{
    Sound sound{rate, channels, {}};
    for (size_t i = 0; i < frames; ++i)
        for (int c = 0; c < channels; ++c)
            sound.samples.push_back(level *
                                    static_cast<float>(std::sin(2.0 * std::numbers::pi * hertz * i / rate)));
    return sound;
}

// The tone's pitch, from its first to its last rising zero crossing.
inline float PitchOf(const std::vector<float>& wave, int rate = 44100)
{
    std::vector<float> crossings;
    for (size_t i = 1; i < wave.size(); ++i)
        if (wave[i - 1] < 0.0f && wave[i] >= 0.0f)
            crossings.push_back(i - wave[i] / (wave[i] - wave[i - 1]));
    return crossings.size() < 2 ? 0.0f
                                : (crossings.size() - 1) * rate / (crossings.back() - crossings.front());
}

inline float PeakOf(const std::vector<float>& wave)
{
    float peak = 0.0f;
    for (const float sample : wave)
        peak = std::max(peak, std::abs(sample));
    return peak;
}

// The sharpest bend of the wave: a click bends it far more than the tone itself does.
inline float SharpestBend(const std::vector<float>& wave)
{
    float bend = 0.0f;
    for (size_t i = 2; i < wave.size(); ++i)
        bend = std::max(bend, std::abs(wave[i] - 2.0f * wave[i - 1] + wave[i - 2]));
    return bend;
}
