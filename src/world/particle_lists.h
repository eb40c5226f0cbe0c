#pragma once

#include "render/frustum.h"
#include "world/particle.h"

#include <vector>

class CameraNode;

// The steps of 40 ms that particles live by, and how far the present moment is from the next.
struct ParticleClock
{
    static constexpr int kStepMs = 40;
    static constexpr float kStep = 0.04f; // s

    void Restart() { *this = {}; }
    // True when a step is due. One that is missed follows with the next call.
    bool Advance(int milliseconds);
    // A moment that is just over, to draw what flew then.
    ParticleClock Before(int milliseconds) const;

    float toNextStep = kStep; // s
    float fraction = 1.0f;    // the same as a part of a step
    int msIntoStep = 0;
    uint32_t tick = 0;
};

// What a view sees of particles; remembered from its last picture for those who make new ones.
struct ParticleCamera
{
    ParticleCamera() = default;
    explicit ParticleCamera(const CameraNode& camera);

    float DepthOf(const Vector3& point) const { return Dot(point - nearPoint, forward); }

    Vector3 position, right, up, forward;
    Vector3 nearPoint;
    float nearDistance = 0.0f, farDistance = 0.0f;
    float range = 0.0f;     // from the near plane to the far one
    float sizeScale = 0.0f; // something is seen as far away as this times its size
    FrustumPlanes frustum;
};

// The particles of one view.
struct ParticleView
{
    std::vector<Particle> sprites, spare;
    std::vector<Particle> streaks, chunks;
    size_t spriteRoom = 0, ballisticRoom = 0;
    ParticleCamera camera; // sees nothing before the first picture
    int drawnSprites = 0;
};

// One step for sprites.
void IntegrateParticles(std::vector<Particle>& sprites);

// Puts the sprites into their order: those that nobody sees now, and then the visible ones from far
// to near. Dead ones are dropped.
class ParticleSorter
{
public:
    ParticleSorter();

    struct Result
    {
        size_t first; // the first visible one
        size_t count; // of those to draw: the nearest are left out when they would cover too much
    };
    // The budget counts screens that are covered.
    Result Sort(ParticleView& view, const ParticleCamera& camera, const ParticleClock& clock, float budget);

private:
    std::vector<uint32_t> keys_, order_;
};
