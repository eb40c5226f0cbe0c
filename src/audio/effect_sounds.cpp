#include "audio/effect_sounds.h"

#include "audio/collision_sounds.h"

#include <algorithm>

namespace EffectSounds
{
namespace
{
constexpr int kPauseMs = 350;

struct PendingSound
{
    int category = 0; // from CollisionSounds
    bool isPending = false;
    float volume = 0.0f;
    Vector3 position{};
};
PendingSound sounds[] = {{.category = CollisionSounds::EXPLOSION},
                         {.category = CollisionSounds::SPLASH},
                         {.category = CollisionSounds::WINDSCREEN}};
int sinceLastMs = kPauseMs;
} // namespace

void Request(Kind kind, const Vector3& position, float volume)
{
    // If one is already pending, it moves to the latest position.
    PendingSound& sound = sounds[kind];
    sound.position = position;
    sound.volume = volume;
    if (sinceLastMs < kPauseMs)
        return;
    sinceLastMs = 0;
    sound.isPending = true;
}

void Reset()
{
    sinceLastMs = kPauseMs;
    for (PendingSound& sound : sounds)
        sound.isPending = false;
}

void Update(int frameMs)
{
    sinceLastMs = std::min(sinceLastMs + frameMs, kPauseMs);
    for (PendingSound& sound : sounds)
    {
        if (!sound.isPending)
            continue;
        sound.isPending = false;
        CollisionSounds::PlayCategory(sound.category, sound.position, sound.volume);
    }
}
} // namespace EffectSounds
