#pragma once

#include "art/canvas.h"
#include "shapes/car_design.h"

struct CarInks
{
    Colour paint, stripe;
    int number;
};

// A car's paint texture, with everything printed on it.
Canvas CarSkin(const CarDesign& design, const CarInks& inks);
// The same after many hits: scratched down to the metal.
Canvas Scratched(const Canvas& skin, const CarDesign& design);
