#pragma once

#include "world/particle_manager.h"

#include <algorithm>
#include <cmath>
#include <cstdint>

// Particle colours as ARGB, with alpha from 0 to 1.
inline uint32_t Opaque(uint32_t colour, float alpha = 1.0f)
{
    return static_cast<uint32_t>(std::lrint(std::clamp(alpha, 0.0f, 1.0f) * 255.0f)) << 24 |
           (colour & 0xFFFFFF);
}
// In the colour of the track's light, for dust and smoke.
inline uint32_t Tinted(float alpha)
{
    return Opaque(ParticleManager::Tint(), alpha);
}
inline uint32_t White(float alpha = 1.0f)
{
    return Opaque(0xFFFFFF, alpha);
}
// Lighter or darker, with the same alpha.
inline uint32_t Scaled(uint32_t colour, float factor)
{
    const auto channel = [&](int shift)
    {
        const float value = static_cast<float>(colour >> shift & 255) * factor;
        return static_cast<uint32_t>(std::min(std::lrint(value), 255L)) << shift;
    };
    return (colour & 0xFF000000) | channel(16) | channel(8) | channel(0);
}
