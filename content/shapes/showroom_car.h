#pragma once

#include "shapes/car_design.h"
#include "writers/model_writer.h"

// The car as the menus show it: one mesh with a surface for each material, which stands on the ground
// with its shadow below it.
ModelSource BuildShowroomCar(const CarDesign& design);
