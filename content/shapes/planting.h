#pragma once

#include "shapes/ground_finder.h"
#include "shapes/shade.h"
#include "shapes/stage.h"
#include "writers/plant_writer.h"

// Grass, flowers and reeds for a stage, lit according to their position. `shade` must contain everything that
// casts a shadow. `ground` must outlive the result.
PlantSource PlantsOf(const Stage& stage, const GroundFinder& ground, const Shade& shade);
