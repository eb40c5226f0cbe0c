#pragma once

#include "shapes/stage.h"

// A round of earth with a raised edge, and people all around it.
struct Arena
{
    std::string folder;
    float floor = 42.0f; // from the middle to where the edge begins to rise
    float land = 480.0f; // side of the square around it
    uint32_t seed = 0;   // of hills and woods
};

Stage MakeArena(const Arena& arena);
