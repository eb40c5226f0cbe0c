#pragma once

#include "art/canvas.h"
#include "shapes/car_design.h"

struct CarInks
{
    Colour paint, stripe;
    int number;
};

// The paint of a car with everything that is printed on it.
Canvas CarSkin(const CarDesign& design, const CarInks& inks);
// The same after many blows: scratched down to the metal.
Canvas Scratched(const Canvas& skin, const CarDesign& design);
