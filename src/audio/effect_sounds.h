#pragma once

#include "core/maths.h"

// The sounds of explosions, splashes and breaking glass. Many things may break in one moment,
// so at most one of these sounds begins in 350 ms.
namespace EffectSounds
{
enum Kind
{
    EXPLOSION,
    SPLASH,
    GLASS,
};

// Heard with the next Update. The volume goes from 0 to 1.
void Request(Kind kind, const Vector3& position, float volume);
void Update(int frameMs);
void Reset(); // forgets what waits
} // namespace EffectSounds
