#pragma once

#include "render/material.h"
#include "render/surface.h"

#include <array>
#include <vector>

class CameraNode;
class Texture;

// An endless level water surface at height 0. The water's effect stretches one grid of triangles over the
// visible part, with most of its rows near the camera.
class WaterPlane
{
public:
    // The corners of a part of the water. Rows are closest together near the edge from c to d.
    struct Corners
    {
        Vector3 a, b, c, d;
    };

    WaterPlane();

    // The visible part of the water: nothing, or up to four quads side by side.
    static std::vector<Corners> ComputeGrid(const CameraNode& camera);

    void Draw(const CameraNode& camera, Material& water);
    // Draws the reflection of a driver over the water. The lower the driver, the clearer it is.
    void DrawRagdollReflection(const CameraNode& camera, const Vector3& driver, Texture* picture);

private:
    Surface grid_;
    Material reflection_;
};
