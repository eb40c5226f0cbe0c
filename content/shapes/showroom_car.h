#pragma once

#include "shapes/car_design.h"
#include "writers/model_writer.h"

// The car for the menus: a single mesh with one surface per material, standing on the ground with its shadow.
ModelSource BuildShowroomCar(const CarDesign& design);
