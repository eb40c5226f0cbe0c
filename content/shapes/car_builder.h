#pragma once

#include "shapes/car_design.h"
#include "shapes/car_mesh.h"

#include <string>

// A car's files, as the game reads them.
struct CarFiles
{
    ModelSource model;
    CrashSource crash;
    std::string panels, boxes, lights; // scripts
};
CarFiles BuildCar(const CarDesign& design);

// Its four wheels around the origin.
ModelSource BuildTyres(const CarDesign& design);
