#pragma once

#include "core/byte_reader.h"
#include "core/maths.h"
#include "render/material.h"

#include <array>
#include <string>
#include <vector>

// A plant as stored in the stage's file.
struct PlantInstance
{
    uint32_t place;   // x and z (12 bits each), texture column (2), kind (2), phase of the wind (4)
    uint16_t height;  // of the ground
    uint8_t rotation; // about the vertical axis
    uint8_t size;     // between the smallest and the largest of its kind

    uint32_t Column() const { return place >> 24 & 3; }
    uint32_t Kind() const { return place >> 26 & 3; }
    uint32_t Phase() const { return place >> 28; }
};
static_assert(sizeof(PlantInstance) == 8);

// All grass and flowers on a stage, from its files geometry/plant_geom.w32 and lighting/plantcolors_w1.w32.
class PlantDatabase
{
public:
    static constexpr size_t kKinds = 4;
    struct Size
    {
        float halfWidth, height;
    };
    struct Range
    {
        float minimum = 0.0f, maximum = 1.0f;
    };
    struct Run // the plants in one cluster of the `PlantTree`
    {
        uint32_t count, first;
    };

    // There must be one run per cluster of the tree.
    void Read(ByteView bytes, const std::string& path, size_t clusterCount);
    void ReadColours(ByteView bytes, const std::string& path);

    Material material;
    std::array<Size, kKinds> smallest{}, largest{};
    Range x, y, z;
    std::vector<Run> runs;
    std::vector<PlantInstance> plants;
    std::vector<uint32_t> colours; // one per plant
};
