#pragma once

#include "core/maths.h"
#include "physics/box.h"

class RigidBody;
struct CollisionContact;
struct ImpactEvent;

// Particles from collisions, breakage, fires and explosions.

// An explosion at the body, with flames, smoke, sound and glow. With `pushBodies` it also pushes everything
// within the radius.
void TriggerExplosion(RigidBody& body, float strength, float radius, bool pushBodies);
void EmitBlast(const Vector3& position, float strength); // only the particles

// Scratches, chunks, sparks and dust where a car hit something.
void EmitCollisionEffects(const RigidBody& body, const CollisionContact& contact);
void EmitCollisionDust(const Vector3& point, const Vector3& followVelocity, const Vector3& normal,
                       float radius, float strength);
// Sparks or dust where a prop hit the ground.
void EmitObjectImpact(const ImpactEvent& event);

// The box is in the frame's coordinates. Shards within the radius of the centre fly off with the impact
// velocity, the others with the base velocity.
void EmitGlass(bool isCarWindow, const Box& box, const Matrix4& frame, const Vector3& centre, float radius,
               const Vector3& baseVelocity, const Vector3& impactVelocity);

enum ObjectDebrisSet
{
    DEBRIS_CHUNKS = 0,
    DEBRIS_STREAKS = 1,
};
void EmitObjectDebris(const Box& box, const Matrix4& frame, const Vector3& centre,
                      const Vector3& baseVelocity, ObjectDebrisSet set);

void EmitSmokeTrail(const Vector3& point, float radius, float alphaScale);
void EmitFire(const Vector3& point, const Vector3& velocity, float radius, float alphaScale);
void EmitFireBurst(const RigidBody& body, float amount); // a single flame on a burning prop

// Where a body enters the water, whose surface is at height 0.
void EmitWaterSplash(const RigidBody& body, float size, float speed);
