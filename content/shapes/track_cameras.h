#pragma once

#include "shapes/stage.h"

#include <string>

// TV-style trackside cameras, as the stage's data/camera.ini. On a circuit each one covers part of the lap
// from the outside of a corner, and some move along. An arena has them all around, and one above its middle.
std::string TrackCameras(const Stage& stage);
