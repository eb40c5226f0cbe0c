#pragma once

#include "core/maths.h"

#include <cstdint>
#include <span>

class RigidBody;
struct CollisionContact;
struct GroundLightRecord;

// What a car throws up, breathes out and burns with. All of it is only seen: nothing comes of
// a call when no view looks that way.

// What the ground gives off, as bits.
enum GroundEffect : uint32_t
{
    EFFECT_DUST = 1,
    EFFECT_DIRT = 2,
    EFFECT_TIRE_SMOKE = 4,
    EFFECT_SURFACE_DEBRIS = 8, // only a body that scrapes throws it
    EFFECT_WATER = 16,
};

struct TyreEffectContact
{
    uint32_t kinds = 0;    // GroundEffect; 0: the wheel throws nothing
    Vector3 wheelPosition; // in the body's frame
    Vector3 contactNormal; // in the world
    float radius = 0.0f;
    float lateralVelocity = 0.0f; // m/s
    float slipVelocity = 0.0f;    // m/s
    float combinedSlip = 0.0f;
    float side = 1.0f; // +1 or -1: on which side of the car along its x axis
    const GroundLightRecord* light = nullptr;
};

// Both are called once a step, with all wheels.
void EmitTireEffect(const RigidBody& body, std::span<const TyreEffectContact> contacts);

// The strongest contact of a body that scrapes or hits the ground; once a picture.
void EmitBodyEffect(const RigidBody& body, const CollisionContact& contact, uint32_t kinds,
                    const GroundLightRecord& light);

// The frame's row 3 is the exhaust's end, and its z axis points into the pipe. `spread` is
// the pipe's radius; `velocity` is the car's there; `load` is the engine's, 0 to 1.
void EmitExhaust(const Matrix4& frame, float spread, const Vector3& velocity, float load);

enum BackFireSet
{
    BACKFIRE = 0,
    BACKFIRE_NITRO = 1,
};
void EmitBackFire(const Matrix4& frame, float spread, const Vector3& velocity, BackFireSet set);
void EmitJet(const Matrix4& frame, float spread, float intensity, const Vector3& velocity);

// The engine of a damaged car: from thin smoke at a small amount to flames at 1.
void EmitBurn(const Vector3& firePoint, const Vector3& smokePoint, const Vector3& velocity, float radius,
              float amount);

void EmitVapor(const Vector3& point);
