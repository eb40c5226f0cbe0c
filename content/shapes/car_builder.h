#pragma once

#include "shapes/car_design.h"
#include "shapes/car_mesh.h"

#include <string>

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
