#pragma once

#include "core/maths.h"
#include "physics/physics_surface.h"

#include <cstdint>
#include <span>

struct MeshTriangle
{
    uint32_t surface = 0;
    uint32_t edgeFlags = 0; // bit i: the edge from corner i to the next one is no edge of the ground
    uint32_t flags = 0;     // bit 0: mapped
    Vector3 corner[3];
};

struct SphereHit
{
    Vector3 point; // where the sphere touches the triangle
    Vector3 contactNormal;
    Vector3 triangleNormal;
    uint8_t surface = 0;
};

// Moves a sphere along the path, from t = 0 at its origin to t = 1 at its end. True
// when it meets a triangle's front before the t given, which then becomes that
// moment. The contact normal is only right with wantNormal.
bool SweepSphereAgainstTriangles(std::span<const MeshTriangle> triangles, const Segment& path, float radius,
                                 float& t, SphereHit& hit, bool wantNormal);

// The first triangle in the list that the sphere touches, not the closest.
bool SphereOverlapsTriangles(std::span<const MeshTriangle> triangles, const Vector3& centre, float radius,
                             SphereHit& hit, bool wantNormal);

struct RayQuery
{
    float maxDistance = 100.0f;
    const PhysicsSurface* surfaces = nullptr; // the track's: every caller sets it
    bool nearest = false;                     // else the first triangle found
    bool oneSided = true;                     // passes through triangles from behind
    bool wantUV = false;                      // of mapped triangles
    bool wantNormal = false;
    bool wantCorners = false;
};

struct RayHit
{
    float distance = 0.0f; // in lengths of the direction
    float U = 0.0f, V = 0.0f;
    uint32_t surface = 0;
    Vector3 normal;
    Vector3 corners[3];
};
