#pragma once

#include "shapes/sights.h"
#include "shapes/stall.h"

// A lane of the stunt fair. At its edge the driver is thrown, and the car ends up in a ditch or a pool.
struct Lane
{
    int game; // in the game's order, from 0
    float x, road;
    // The landing area behind the ditch. Grass is the land itself.
    struct Floor
    {
        Ground ground = Ground::Grass;
        float height = -1.0f; // relative to the road
        float half = 16.0f, to = 110.0f;
    };
    Floor floor;
    void (*furnish)(Stall& stall); // adds everything specific to the game
    float ditch = 25.0f;           // m long
    // The run-up from its start: metres ahead of the edge, so mostly negative, and metres above it.
    std::vector<Vector2> runUp{{-124, 0}, {0, 0}};
    bool isOnStilts = false; // and brings its own ditch
};

// Lanes side by side like stalls, with all run-ups in the same direction.
struct Fair
{
    std::string folder;
    const Daylight* daylight = &days::kMorning;
    float edge = 0.0f; // z where the run-ups end
    float land = 0.0f; // height of the surrounding land
    float side = 0.0f; // side length of the whole square
    std::vector<Lane> lanes;
    bool hasWater = false;
    std::vector<Sight> sights{};
    std::vector<Vector3> balloons{};
    uint32_t seed = 0;
    float autumn = 0.0f;
};

Stage MakeFair(const Fair& fair);
