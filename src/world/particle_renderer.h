#pragma once

#include "world/particle_lists.h"
#include "world/sprite_strip.h"

#include <array>
#include <span>

struct Material;

// Draws a view's particles. The material's texture has 16 x 16 cells.
class ParticleRenderer
{
public:
    ParticleRenderer();

    void DrawSprites(Material& material, std::span<const Particle> sprites, const ParticleCamera& camera,
                     const ParticleClock& clock);
    // Both remove particles that are dead or too far away to be seen.
    void DrawStreaks(Material& material, std::vector<Particle>& streaks, const ParticleCamera& camera,
                     const ParticleClock& clock);
    void DrawChunks(Material& material, std::vector<Particle>& chunks, const ParticleCamera& camera,
                    const ParticleClock& clock, const Vector3& toSun);

private:
    // A tilted square, as a strip of four corners.
    struct ChunkShape
    {
        std::array<Vector3, 4> corners;
        Vector3 normal;
    };
    void AddStreak(const Particle& streak, float age, uint32_t colour, const ParticleCamera& camera);
    void AddChunk(const Particle& chunk, float age, const Vector3& position, const Vector3& toSun);

    struct Turn
    {
        float cos, sin;
    };
    std::array<Turn, 1024> turns_;
    std::array<ChunkShape, 16> chunkShapes_;
    SpriteStrip strip_;
};
