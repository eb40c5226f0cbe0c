#pragma once

#include "shapes/ground_finder.h"
#include "shapes/shade.h"
#include "shapes/stage.h"
#include "writers/plant_writer.h"

// Grass, flowers and reeds for a stage, each in the light of its place. `shade` knows all that throws a
// shadow. The ground must live as long as the plants.
PlantSource PlantsOf(const Stage& stage, const GroundFinder& ground, const Shade& shade);
