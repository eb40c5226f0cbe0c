#pragma once

#include "physics/physics_surface.h"

#include <array>
#include <span>
#include <string>

// The properties of the ground that matter to cars: grip, sounds, marks and dust.
struct TrackSurface
{
    int tireDynamics = 0; // index among the children of Data.Physics.TireDynamics
    int reset = 0;
    int collisionSound = 0;
    int surfaceSound = 0; // from 1; 0 for none
    float friction = 0.0f;
    float bodyFriction = 0.0f;
    float stiffness = 0.0f;
    float roughness = 0.0f; // no effect
    float damage = 0.0f;
    // Particles thrown up by turning wheels and by dragging bodywork. Only the first number is used.
    std::array<int, 2> roadEffect1{}, roadEffect2{}, bodyEffect1{};
    int skidMarks = 0; // a SkidMarkType, from 1; 0 for none
    bool sparks = false;
    bool bodyCollision = false;
    bool cameraCollision = false;
    bool rayCollision = false;
};

// How tyres mark a surface.
struct SkidMarkType
{
    float widthFactor;
    float slipThreshold; // m/s
    float slipGain;
    float lateralThreshold; // m/s
    float lateralGain;
};
inline constexpr std::array<SkidMarkType, 4> kSkidMarkTypes{{
    {2.1f, 4.0f, 1.0f / 3, 8.0f, 0.25f},
    {2.1f, 4.0f, 1.0f / 3, 15.0f, 0.25f},
    {2.0f, 5.0f, 1.0f / 3, 8.0f, 0.25f},
    {2.1f, 4.0f, 1.0f / 3, 8.0f, 0.25f},
}};

// Reads a script's `Surfaces` list into the properties for physics and for the game. The tyre dynamics are
// looked up by name among the children of the table, which may be missing.
void LoadSurfaces(const std::string& script, const std::string& tireDynamicsTable,
                  std::span<PhysicsSurface, kSurfaceCount> physics,
                  std::span<TrackSurface, kSurfaceCount> surfaces);
