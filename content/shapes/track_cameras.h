#pragma once

#include "shapes/stage.h"

#include <string>

// The cameras that show a lap as television would, as the stage's data/camera.ini: each stands
// outside its bend and sees its part of the lap, two of them travel along.
std::string TrackCameras(const Stage& stage);
