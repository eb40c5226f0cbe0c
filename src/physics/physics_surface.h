#pragma once

#include <cstdint>

// What a triangle of the collision mesh can collide with. Every query has a mask of these.
enum CollisionClass : uint32_t
{
    CollideBodies = 1,
    CollideCameras = 2,
    CollideRays = 4,
    CollideMapped = 8, // triangles with texture coordinates: the visible ground
};

// Triangles store their surface in 6 bits.
constexpr int kSurfaceCount = 64;

struct PhysicsSurface
{
    float friction = 0.0f;
    float bodyFriction = 0.0f;
    float stiffness = 0.0f;
    uint32_t collisionMask = 0; // CollisionClass, without CollideMapped
    int collisionSound = 0;
};
