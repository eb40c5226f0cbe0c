#pragma once

#include "core/maths.h"

#include <cstdint>
#include <span>

class RigidBody;
struct CollisionContact;
struct GroundLightRecord;

// Particles from a car's tyres, exhaust and engine. They are only cosmetic: a call does nothing if no view
// could see the result.

// What the ground gives off; can be combined.
enum GroundEffect : uint32_t
{
    EFFECT_DUST = 1,
    EFFECT_DIRT = 2,
    EFFECT_TIRE_SMOKE = 4,
    EFFECT_SURFACE_DEBRIS = 8, // only thrown up by a scraping body
    EFFECT_WATER = 16,
};

struct TyreEffectContact
{
    uint32_t kinds = 0;    // GroundEffect; 0 for none
    Vector3 wheelPosition; // in the body's frame
    Vector3 contactNormal; // in world space
    float radius = 0.0f;
    float lateralVelocity = 0.0f; // m/s
    float slipVelocity = 0.0f;    // m/s
    float combinedSlip = 0.0f;
    float side = 1.0f; // +1 or -1: the side of the car along its x axis
    const GroundLightRecord* light = nullptr;
};

// Call it once per step with all wheels.
void EmitTireEffect(const RigidBody& body, std::span<const TyreEffectContact> contacts);

// Call it once per frame with the strongest contact of a body that scrapes or hits the ground.
void EmitBodyEffect(const RigidBody& body, const CollisionContact& contact, uint32_t kinds,
                    const GroundLightRecord& light);

// The frame's origin is the end of the exhaust, and its z axis points into the pipe. `spread` is the radius
// of the pipe, `velocity` the car's there, and `load` the engine's, 0 to 1.
void EmitExhaust(const Matrix4& frame, float spread, const Vector3& velocity, float load);

enum BackFireSet
{
    BACKFIRE = 0,
    BACKFIRE_NITRO = 1,
};
void EmitBackFire(const Matrix4& frame, float spread, const Vector3& velocity, BackFireSet set);
void EmitJet(const Matrix4& frame, float spread, float intensity, const Vector3& velocity);

// A damaged engine, from thin smoke at a small amount to flames at 1.
void EmitBurn(const Vector3& firePoint, const Vector3& smokePoint, const Vector3& velocity, float radius,
              float amount);

void EmitVapor(const Vector3& point);
