#pragma once

#include "shapes/stage.h"

#include <string>

// The cameras that show an event as television would, as the stage's data/camera.ini. Along a road each
// stands outside its bend and sees its part of the lap, and some travel along; an arena has them all
// around, and one over its middle.
std::string TrackCameras(const Stage& stage);
