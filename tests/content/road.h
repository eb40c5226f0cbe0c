#pragma once

#include "core/maths.h"

// The centre line of Pine Hollow.
float RoadLength();
Matrix4 RoadAt(float distance); // rows: right, up, forward, position
