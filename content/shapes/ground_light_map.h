#pragma once

#include "art/colour.h"
#include "shapes/mesh.h"

#include <vector>

class Shade;

// How much of the sky is visible from a point just above the ground, from 0 to 1.
float SkyShare(const Shade& shade, const Vector3& place);

// How much sunlight and skylight reaches the ground of a stage. The maps cover the whole world, with rows
// starting at the far end, as for `OnStageMap`.
struct GroundLightMap
{
    GroundLightMap(const std::vector<Patch>& patches, int side, const Vector3& towards);

    int side;
    std::vector<float> sun, sky;  // from 0 to 1
    std::vector<Vector3> normals; // of the ground
    std::vector<float> heights;   // 0 where there is no ground
    std::vector<Ground> grounds;
};
