#pragma once

#include "core/byte_reader.h"
#include "core/maths.h"

#include <array>
#include <cstdint>
#include <functional>
#include <vector>

// Everything small that grows on a stage.
struct PlantSource
{
    struct Size
    {
        float halfWidth, height;
    };
    struct Plant
    {
        float x, z;
        float turn = 0.0f, size = 0.0f; // each from 0 to 1
        uint8_t kind = 0;               // row of plants.tga, and of the sizes below
        uint8_t column = 0;
        uint8_t phase = 0; // of the wind, 0 to 15
        uint32_t colour = 0xFFFFFF;
    };

    std::array<Size, 4> smallest{}, largest{};
    std::vector<Plant> plants{};
    // Places in the file are coarse, so the ground is asked where a plant really comes to stand.
    std::function<float(float x, float z)> groundAt{};
};

struct PlantFiles
{
    Bytes tree, geometry, colours; // plant_vdb.gen, plant_geom.w32, plantcolors_w1.w32
};
PlantFiles WritePlants(const PlantSource& source);
