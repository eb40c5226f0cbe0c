#pragma once

#include "core/maths.h"

#include <optional>

class Texture;

// How a car appears in the view that is drawn next.
enum CarVisibility
{
    CAR_HIDDEN = 0,
    CAR_SHOWN = 1,
    CAR_AROUND_CAMERA = 2, // the camera sits inside, and the body would be in its way
};

class Car
{
public:
    struct ThrownDriver
    {
        Vector3 position;
        Texture* reflection; // his picture on water
    };

    void SetVisibilityMode(CarVisibility mode) { visibility = mode; }

    Vector3 position;
    CarVisibility visibility = CAR_SHOWN;
    std::optional<ThrownDriver> thrownDriver; // while he is out of the car
};
