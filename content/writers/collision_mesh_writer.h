#pragma once

#include "core/byte_reader.h"
#include "core/maths.h"

#include <array>
#include <cstdint>
#include <vector>

// Everything solid on a stage, for its geometry/track_cdb2.gen.
struct CollisionMeshSource
{
    struct Vertex
    {
        Vector3 position; // within 32767 grid steps of the origin
        Vector2 uv;       // 0 to 1: coordinates on the stage's light and effect maps
    };
    // (c1 - c0) x (c2 - c0) points out of the ground: triangles are solid from that side only.
    struct Triangle
    {
        uint32_t corner[3];
        uint8_t surface = 0; // 0 to 63
        // Visible ground: only this receives shadows and ground light.
        bool isMapped = true;
        // Stands beside the track. Races run the same with or without it.
        bool isBuilding = false;
    };

    std::vector<Vertex> vertices;
    std::vector<Triangle> triangles;
    // What collides with each surface: 1 bodies, 2 cameras, 4 rays, as in its script.
    std::array<uint32_t, 64> surfaceClasses = AllClasses();
    float gridStep = 1.0f / 32.0f; // m

    static std::array<uint32_t, 64> AllClasses()
    {
        std::array<uint32_t, 64> classes;
        classes.fill(7);
        return classes;
    }
};

Bytes WriteCollisionMesh(const CollisionMeshSource& source);

// Rounds to the file's grid. Build the visible ground from such points, or cars will float or sink.
Vector3 OnCollisionGrid(const Vector3& position, float gridStep = 1.0f / 32.0f);
