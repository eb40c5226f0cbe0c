#pragma once

#include "shapes/car_design.h"
#include "shapes/car_mesh.h"

#include <string>

// Collision boxes; the ground is at 0 when the wheels are fully up.
struct CarBounds
{
    struct Corners
    {
        Vector3 min, max;
    };
    Corners full, bottom, top;
};
CarBounds BoundsOf(const CarShape& shape);

// A car's files in the game's formats.
struct CarFiles
{
    ModelSource model;
    CrashSource crash;
    std::string panels, boxes, lights; // scripts
};
CarFiles BuildCar(const CarDesign& design);

// Its four wheels, each centred on the origin.
ModelSource BuildTyres(const CarDesign& design);
