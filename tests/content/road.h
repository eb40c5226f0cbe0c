#pragma once

#include "core/maths.h"

// The centre line of Pine Hollow. The headers of shapes/ and the game's cannot be included together.
float RoadLength();
Matrix4 RoadAt(float distance); // rows: right, up, forward, position
