#include "audio/wind_sound.h"

#include "audio/race_sound.h"
#include "audio/sound_system.h"
#include "core/format_text.h"

#include <algorithm>
#include <cmath>
#include <utility>

void WindSound::Load()
{
    for (int i = 0; i < 4; ++i)
        samples_[i] =
            AllocPlaced(FormatText("Impact/reverb_wind_%d.wav", i + 1), SoundSystem::SAMPLE_3D, 10.0f, 1);
}

void WindSound::Update(int kind, const Vector3& position, const Vector3& velocity)
{
    constexpr float kHeardFrom = 50.0f / 3.0f, kMost = 50.0f; // m/s
    if (std::exchange(kind_, kind) == kind || kind == 0)
        return;
    const float speed = Length(velocity);
    if (speed <= kHeardFrom)
        return;
    const float above = speed - kHeardFrom;
    const long sample = std::lround(0.062f * std::min(above, kMost));
    PlayShot({.sample = samples_[std::min(sample, 3L)],
              .gain = above * 15.36f / 255.0f,
              .pitch = std::clamp(0.02f * speed, 0.9f, 1.0f),
              .position = position,
              .velocity = velocity});
}
