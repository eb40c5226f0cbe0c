#pragma once

#include "core/maths.h"
#include "physics/physics_surface.h"

#include <cstdint>
#include <span>

struct MeshTriangle
{
    uint32_t surface = 0;
    uint32_t edgeFlags = 0; // bit i: the edge from corner i to the next one is inside the ground
    uint32_t flags = 0;     // bit 0: has texture coordinates
    Vector3 corner[3];
};

struct SphereHit
{
    Vector3 point; // where the sphere touches the triangle
    Vector3 contactNormal;
    Vector3 triangleNormal;
    uint8_t surface = 0;
};

// Moves a sphere along the path, from t = 0 at its start to t = 1 at its end. Returns true and updates `t` if
// it hits the front of a triangle before the given t. The contact normal is valid only with wantNormal.
bool SweepSphereAgainstTriangles(std::span<const MeshTriangle> triangles, const Segment& path, float radius,
                                 float& t, SphereHit& hit, bool wantNormal);

// Reports the first triangle in the list that the sphere touches, not the closest one.
bool SphereOverlapsTriangles(std::span<const MeshTriangle> triangles, const Vector3& centre, float radius,
                             SphereHit& hit, bool wantNormal);

struct RayQuery
{
    float maxDistance = 100.0f;
    const PhysicsSurface* surfaces = nullptr; // the track's; always set this
    bool nearest = false;                     // otherwise the first triangle found
    bool oneSided = true;                     // ignores triangles seen from behind
    bool wantUV = false;                      // if the triangle has texture coordinates
    bool wantNormal = false;
    bool wantCorners = false;
};

struct RayHit
{
    float distance = 0.0f; // in multiples of the direction's length
    float U = 0.0f, V = 0.0f;
    uint32_t surface = 0;
    Vector3 normal;
    Vector3 corners[3];
};
