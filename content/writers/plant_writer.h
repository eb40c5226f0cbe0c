#pragma once

#include "core/byte_reader.h"
#include "core/maths.h"

#include <array>
#include <cstdint>
#include <functional>
#include <vector>

// All the small plants on a stage.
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
        uint8_t kind = 0;               // row in plants.dds and in the sizes below
        uint8_t column = 0;
        uint8_t phase = 0; // in the wind, 0 to 15
        uint32_t colour = 0xFFFFFF;
    };

    std::array<Size, 4> smallest{}, largest{};
    std::vector<Plant> plants{};
    // The file stores rounded positions, so the height is looked up where a plant really ends up.
    std::function<float(float x, float z)> groundAt{};
};

struct PlantFiles
{
    Bytes tree, geometry, colours; // plant_vdb.gen, plant_geom.w32, plantcolors_w1.w32
};
PlantFiles WritePlants(const PlantSource& source);
