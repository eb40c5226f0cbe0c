#pragma once

#include "render/frustum.h"
#include "world/particle.h"

#include <vector>

class CameraNode;

// Counts the particles' steps of 40 ms, and how far away the next one is.
struct ParticleClock
{
    static constexpr int kStepMs = 40;
    static constexpr float kStep = 0.04f; // s

    void Restart() { *this = {}; }
    // Returns true if a step is due. A missed step is made up for in the next call.
    bool Advance(int milliseconds);
    // The clock a short time ago, for drawing that moment.
    ParticleClock Before(int milliseconds) const;

    float toNextStep = kStep; // s
    float fraction = 1.0f;    // the same, as a share of a step
    int msIntoStep = 0;
    uint32_t tick = 0;
};

// What a view can see. Emitters use the one from the view's last frame.
struct ParticleCamera
{
    ParticleCamera() = default;
    explicit ParticleCamera(const CameraNode& camera);

    float DepthOf(const Vector3& point) const { return Dot(point - nearPoint, forward); }

    Vector3 position, right, up, forward;
    Vector3 nearPoint;
    float nearDistance = 0.0f, farDistance = 0.0f;
    float range = 0.0f;     // between the near and far planes
    float sizeScale = 0.0f; // times an object's size: the distance up to which it can be seen
    FrustumPlanes frustum;
};

// The particles of one view.
struct ParticleView
{
    std::vector<Particle> sprites, spare;
    std::vector<Particle> streaks, chunks;
    size_t spriteRoom = 0, ballisticRoom = 0;
    ParticleCamera camera; // sees nothing before the first frame
    int drawnSprites = 0;
};

// Moves the sprites by one step.
void IntegrateParticles(std::vector<Particle>& sprites);

// Sorts a view's sprites: first those outside the view, then the visible ones from far to near. Dead sprites
// are removed.
class ParticleSorter
{
public:
    ParticleSorter();

    struct Result
    {
        size_t first; // index of the first visible one
        size_t count; // to draw; the nearest are left out if they would cover too much
    };
    // The budget is in screens covered.
    Result Sort(ParticleView& view, const ParticleCamera& camera, const ParticleClock& clock, float budget);

private:
    std::vector<uint32_t> keys_, order_;
};
