#pragma once

#include "core/maths.h"

// Sounds of explosions, splashes and breaking glass. Many things can break at once, so at most one of these
// starts every 350 ms.
namespace EffectSounds
{
enum Kind
{
    EXPLOSION,
    SPLASH,
    GLASS,
};

// Plays with the next Update. The volume is 0 to 1.
void Request(Kind kind, const Vector3& position, float volume);
void Update(int frameMs);
void Reset(); // drops pending sounds
} // namespace EffectSounds
