#pragma once

#include "core/maths.h"

// The middle of Pine Hollow's road. The shapes' headers and the game's can't be read together.
float RoadLength();
Matrix4 RoadAt(float distance); // rows: right, up, ahead, the place
