#pragma once

#include "core/maths.h"
#include "core/mersenne_twister.h"
#include "world/effect_sets.h"

// Random values for emitters. They are only cosmetic, so they come from the generator that no race depends
// on.
namespace EffectRandom
{
inline float Unit()
{
    return EffectsRandom().UnitFloat();
}
inline float Signed()
{
    return EffectsRandom().SignedFloat();
}
inline Vector3 SignedVector()
{
    return {Signed(), Signed(), Signed()};
}
inline float In(const Range& range)
{
    return range.x + Unit() * (range.y - range.x);
}
// 0 to count - 1; count must be a power of two.
inline int Index(int count)
{
    return static_cast<int>(EffectsRandom().Draw() >> 1) & (count - 1);
}
inline int Angle() // for a particle
{
    return Index(1024);
}
} // namespace EffectRandom

// Interpolates from x (0) to y (1).
inline float At(const Range& range, float part)
{
    return range.x + part * (range.y - range.x);
}
