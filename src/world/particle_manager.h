#pragma once

#include "core/exported.h"
#include "world/particle.h"

#include <cstdint>

class CameraNode;
struct Material;

// Bit i: view i. No bit: nobody would see it.
using ViewMask = uint32_t;

// An effect that goes on for several steps.
struct EmitterSlot
{
    // Once a step of 40 ms; true keeps the slot.
    using Callback = bool (*)(EmitterSlot& slot);

    Callback callback = nullptr; // null: the slot is free
    Vector3 position;
    float strength = 0.0f;
    int elapsedMs = 0;
};

namespace KVISUAL
{
// Smoke, sparks, flames and debris: what flies, and is only seen. Each view has its own
// particles, and gets none before it was drawn once, as only then it is known what it sees.
//
// Sprites are pictures that face the camera and are blended from far to near; streaks are
// glowing ribbons along a path; chunks are small tumbling plates that the sun lights.
class ParticleManager
{
public:
    static constexpr int kSprites = 8192; // of all views together
    static constexpr int kStreaks = 512;  // and as many chunks
    static constexpr int kEmitterSlots = 64;
    static constexpr int kStepMs = 40;

    // Needs the property database. Without it nothing flies, and races run all the same.
    EXPORTED static void Startup();
    static void Shutdown();
    static bool IsStarted();
    static void SetViewCount(int views); // 1 to 4; empties all lists
    static void Reset();                 // for a race that begins or begins again

    // The track's: its material, and the colour that dust and smoke take from its light.
    static void SetMaterial(Material* material);
    static void SetGlobalColor(const Vector4& colour);
    static uint32_t Tint(); // without alpha
    static const Vector4& GlobalColor();

    static void Tick(int milliseconds); // once for each step of the physics
    // Where everything was so many milliseconds ago.
    static void DrawView(int view, const CameraNode& camera, int msLate = 0);

    // Who would see something of that size. An emitter asks first, and does nothing for nobody.
    static ViewMask FindSeeingViews(const Vector3& point, float size);
    // A list that is full takes no more.
    static void AddParticle(const ParticleBirth& birth, ViewMask views);
    static void AddStreak(const ParticleBirth& birth, ViewMask views);
    static void AddChunk(const ParticleBirth& birth, ViewMask views);
    // Null when all slots are taken.
    static EmitterSlot* AddEmitter(EmitterSlot::Callback callback, const Vector3& position, float strength);

    // For tests and measurements.
    struct Counts
    {
        int sprites = 0, streaks = 0, chunks = 0;
        int drawnSprites = 0; // in the last picture
    };
    static Counts GetCounts(int view);
};
} // namespace KVISUAL

using KVISUAL::ParticleManager;
