#include "audio/collision_sounds.h"

#include "audio/sound_system.h"
#include "core/mersenne_twister.h"

#include <array>

namespace CollisionSounds
{
namespace
{
bool stuntArena = false;
std::array<std::vector<int>, CATEGORY_COUNT> categories;
} // namespace

void SetStuntArena(bool on)
{
    stuntArena = on;
}

bool IsStuntArena()
{
    return stuntArena;
}

void SetCategory(int category, std::vector<int> samples)
{
    categories.at(category) = std::move(samples);
}

void PlayCategory(int category, const Vector3& position, float gain)
{
    const std::vector<int>& samples = categories.at(category);
    if (samples.empty())
        return;
    const int sample = samples[EffectsRandom().Draw() % samples.size()];
    const int channel = SoundSystem::PlaySampleEx(sample, static_cast<int>(std::lround(gain * 255.0f)));
    SoundSystem::SetChannel3D(channel, {}, position);
}
} // namespace CollisionSounds
