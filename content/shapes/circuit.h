#pragma once

#include "shapes/scenery.h"
#include "shapes/stage.h"

// A closed road through the land. Everything that belongs to it is derived from its one line.
struct Circuit
{
    std::string folder;
    std::vector<Vector3> points; // of the road's middle, in the direction of driving
    float bank = 0.08f;          // how far the road leans into its bends, as in `Course`
    float halfWidth = 6.0f;      // of the road
    float wall = 13.0f;          // from the road's middle
    float finish = 100.0f;       // from the first point to the line
    bool isReversed = false;     // the same place, driven the other way round
    float land = 720.0f;         // side of the square around it
    uint32_t seed = 0;           // of hills and woods
    std::vector<Lake> lakes{};
};

Stage MakeCircuit(const Circuit& circuit);
