#pragma once

#include "vehicle/car.h"

#include <vector>

// One way of looking at a car, out of a set of them.
struct CameraRig
{
    CarVisibility ownCar = CAR_SHOWN; // how the camera's own car appears in its view
    bool speedZoom = true;            // sees more to the sides at speed
};

using CameraSet = std::vector<CameraRig>;
