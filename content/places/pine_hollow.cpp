#include "places/places.h"
#include "shapes/circuit.h"

// A lap of a bit more than a kilometre through the woods.
Stage PineHollow()
{
    return MakeCircuit({.folder = "data/Tracks/Forest/Forest1/A/",
                        .points = {{-120, 0, -130},
                                   {-40, 0, -132},
                                   {50, 0.5f, -130},
                                   {130, 1.5f, -112},
                                   {172, 3.5f, -52},
                                   {150, 5.5f, 10},
                                   {96, 7, 34},
                                   {62, 7.5f, 78},
                                   {84, 6.5f, 132},
                                   {50, 5, 172},
                                   {-20, 4, 166},
                                   {-70, 4.5f, 120},
                                   {-88, 6.5f, 60},
                                   {-140, 4, 24},
                                   {-188, 1.5f, -20},
                                   {-186, 0.5f, -88}},
                        .seed = 101});
}
