#pragma once

#include "core/exported.h"
#include "world/particle.h"

#include <cstdint>

class CameraNode;
struct Material;

// One bit per view. 0 means that no view would see it.
using ViewMask = uint32_t;

// An effect that lasts for several steps.
struct EmitterSlot
{
    // Called every step of 40 ms; return true to keep the slot.
    using Callback = bool (*)(EmitterSlot& slot);

    Callback callback = nullptr; // null if the slot is free
    Vector3 position;
    float strength = 0.0f;
    int elapsedMs = 0;
};

namespace KVISUAL
{
// Smoke, sparks, flames and debris, all purely cosmetic. Each view has its own particles. It gets none before
// its first frame, because until then nobody knows what it can see.
//
// Sprites face the camera and are blended from far to near; streaks are glowing ribbons along a path; chunks
// are small tumbling plates lit by the sun.
class ParticleManager
{
public:
    static constexpr int kSprites = 8192; // for all views together
    static constexpr int kStreaks = 512;  // and the same number of chunks
    static constexpr int kEmitterSlots = 64;
    static constexpr int kStepMs = 40;

    // Needs the property database. If it is never called there are no particles, and races still work.
    EXPORTED static void Startup();
    static void Shutdown();
    static bool IsStarted();
    static void SetViewCount(int views); // 1 to 4; removes all particles
    static void Reset();                 // when a race starts or restarts

    // From the track: the material, and the colour that its light gives to dust and smoke.
    static void SetMaterial(Material* material);
    static void SetGlobalColor(const Vector4& colour);
    static uint32_t Tint(); // without alpha
    static const Vector4& GlobalColor();

    static void Tick(int milliseconds); // once per physics step
    // Draws the particles as they were `msLate` milliseconds ago.
    static void DrawView(int view, const CameraNode& camera, int msLate = 0);

    // The views that could see something of this size. Emitters ask first, and do nothing if there are none.
    static ViewMask FindSeeingViews(const Vector3& point, float size);
    // Ignored if the list is full.
    static void AddParticle(const ParticleBirth& birth, ViewMask views);
    static void AddStreak(const ParticleBirth& birth, ViewMask views);
    static void AddChunk(const ParticleBirth& birth, ViewMask views);
    // Null if all slots are in use.
    static EmitterSlot* AddEmitter(EmitterSlot::Callback callback, const Vector3& position, float strength);

    // For tests and benchmarks.
    struct Counts
    {
        int sprites = 0, streaks = 0, chunks = 0;
        int drawnSprites = 0; // in the last frame
    };
    static Counts GetCounts(int view);
};
} // namespace KVISUAL

using KVISUAL::ParticleManager;
