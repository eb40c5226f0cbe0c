#pragma once

#include "render/material.h"
#include "render/surface.h"

#include <array>
#include <vector>

class CameraNode;
class Texture;

// Level water without end at height 0. One grid of triangles is stretched over the part that a
// view sees, by the water's effect, with most of its rows near the camera.
class WaterPlane
{
public:
    // Around a part of the water. The rows lie densest along the edge from c to d.
    struct Corners
    {
        Vector3 a, b, c, d;
    };

    WaterPlane();

    // What the camera sees of the water: nothing, or up to four parts side by side.
    static std::vector<Corners> ComputeGrid(const CameraNode& camera);

    void Draw(const CameraNode& camera, Material& water);
    // A driver above the water shines on it, the clearer the lower he is.
    void DrawRagdollReflection(const CameraNode& camera, const Vector3& driver, Texture* picture);

private:
    Surface grid_;
    Material reflection_;
};
