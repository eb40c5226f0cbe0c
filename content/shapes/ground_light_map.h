#pragma once

#include "art/colour.h"
#include "shapes/mesh.h"

#include <vector>

class Shade;

// How much of the sky is free above a place that lies a little over the ground, from 0 to 1.
float SkyShare(const Shade& shade, const Vector3& place);

// How much of the sun and of the sky reaches the ground of a stage. The maps cover the whole world, rows
// from the far end towards us, as `OnStageMap` has it.
struct GroundLightMap
{
    GroundLightMap(const std::vector<Patch>& patches, int side, const Vector3& towards);

    int side;
    std::vector<float> sun, sky;  // shares from 0 to 1
    std::vector<Vector3> normals; // of the ground
    std::vector<float> heights;   // 0 where there is none
    std::vector<Ground> grounds;
};
