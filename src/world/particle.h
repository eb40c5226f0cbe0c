#pragma once

#include "core/maths.h"

#include <array>
#include <cstdint>

// Left, top, right and bottom of a particle's picture, in sixteenths of the texture.
struct ParticleCell
{
    // In the last value: the picture is the first of eight, four across and two down.
    static constexpr uint8_t kAnimated = 0x80;

    constexpr ParticleCell() = default;
    constexpr ParticleCell(int u, int v, int width, int height, bool isAnimated = false)
        : edges{static_cast<uint8_t>(u), static_cast<uint8_t>(v), static_cast<uint8_t>(u + width),
                static_cast<uint8_t>(v + height + (isAnimated ? kAnimated : 0))}
    {
    }

    std::array<uint8_t, 4> edges{0, 0, 16, 16};
};

// One particle, as a view's lists hold it. A sprite goes from step to step of 40 ms and is
// kept as it will be at the next one; a streak or a chunk stays as it was born and is placed
// by its age.
struct Particle
{
    Vector3 position;
    float life = 0.0f;     // the part of its lifetime that is over
    Vector3 velocity;      // sprites: metres a step; others: m/s
    float lifeRate = 1.0f; // 1 / lifetime in seconds
    Vector3 acceleration;  // sprites: metres a step for each step; others: m/s²
    float size = 0.0f;     // half a side; of a streak half its width
    ParticleCell cell;
    uint32_t colour = 0xFFFFFFFF; // ARGB; alpha is reached at the fade's peak
    union
    {
        int16_t growth = 0; // sprites: a step, in 4096ths of a metre
        uint16_t birthTick; // others
    };
    uint16_t angle = 0;    // 1024ths of a turn
    int16_t rotation = 0;  // a step
    uint8_t fadePeak = 0;  // when it is most opaque, in 255ths of its life
    uint8_t damping = 255; // what a step leaves of its velocity, in 255ths
};
static_assert(sizeof(Particle) == 64, "the lists are copied as a whole for each picture");

// What an emitter says about a particle that begins now.
struct ParticleBirth
{
    Vector3 point;
    Vector3 velocity;      // m/s
    Vector3 acceleration;  // m/s²
    float lifetime = 1.0f; // s
    float size = 0.1f;     // half a side in metres
    float growth = 0.0f;   // m/s
    float spin = 0.0f;     // 1024ths of a turn a second
    int angle = 0;         // 1024ths of a turn
    uint32_t colour = 0xFFFFFFFF;
    ParticleCell cell;
    float fadePeak = 0.0f; // part of its life
    float damping = 1.0f;  // what 40 ms leave of its velocity
};
