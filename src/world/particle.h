#pragma once

#include "core/maths.h"

#include <array>
#include <cstdint>

// Left, top, right and bottom of a particle's image, in sixteenths of the texture.
struct ParticleCell
{
    // Flag in the last value: the cell is the first of eight animation frames, four across and two down.
    static constexpr uint8_t kAnimated = 0x80;

    constexpr ParticleCell() = default;
    constexpr ParticleCell(int u, int v, int width, int height, bool isAnimated = false)
        : edges{static_cast<uint8_t>(u), static_cast<uint8_t>(v), static_cast<uint8_t>(u + width),
                static_cast<uint8_t>(v + height + (isAnimated ? kAnimated : 0))}
    {
    }

    std::array<uint8_t, 4> edges{0, 0, 16, 16};
};

// A particle in a view's lists. Sprites move in steps of 40 ms and store their state at the next step.
// Streaks and chunks keep their initial state, and their position follows from their age.
struct Particle
{
    Vector3 position;
    float life = 0.0f;     // 0 to 1 over its lifetime
    Vector3 velocity;      // sprites: m per step; others: m/s
    float lifeRate = 1.0f; // 1 / lifetime in s
    Vector3 acceleration;  // sprites: m per step²; others: m/s²
    float size = 0.0f;     // half a side; half the width of a streak
    ParticleCell cell;
    uint32_t colour = 0xFFFFFFFF; // ARGB; alpha is that at the peak
    union
    {
        int16_t growth = 0; // sprites: per step, in 1/4096 m
        uint16_t birthTick; // others
    };
    uint16_t angle = 0;    // 1/1024 turns
    int16_t rotation = 0;  // per step
    uint8_t fadePeak = 0;  // when the opacity peaks, in 1/255 of its life
    uint8_t damping = 255; // share of the velocity that is left after a step, in 1/255
};
static_assert(sizeof(Particle) == 64, "the lists are copied as a whole for each frame");

// What an emitter specifies for a new particle.
struct ParticleBirth
{
    Vector3 point;
    Vector3 velocity;      // m/s
    Vector3 acceleration;  // m/s²
    float lifetime = 1.0f; // s
    float size = 0.1f;     // m, half a side
    float growth = 0.0f;   // m/s
    float spin = 0.0f;     // 1/1024 turns per second
    int angle = 0;         // 1/1024 turns
    uint32_t colour = 0xFFFFFFFF;
    ParticleCell cell;
    float fadePeak = 0.0f; // when the opacity peaks, 0 to 1 over its life
    float damping = 1.0f;  // share of the velocity that is left after 40 ms
};
