#pragma once

#include "shapes/sights.h"
#include "shapes/stall.h"

// A lane of the stunt fair. At its edge the driver leaves his car, which ends in a ditch or a pool.
struct Lane
{
    int game; // from 0, in the game's own order
    float x, road;
    // What one lands on behind the ditch. Grass is the land itself.
    struct Floor
    {
        Ground ground = Ground::Grass;
        float height = -1.0f; // from the road
        float half = 16.0f, to = 110.0f;
    };
    Floor floor;
    void (*furnish)(Stall& stall); // with all that makes it that game
    float ditch = 25.0f;           // m long
    // The run-up from its start: m from the edge, which lie behind it, and above it.
    std::vector<Vector2> runUp{{-124, 0}, {0, 0}};
    bool isOnStilts = false; // and brings its own ditch
};

// Lanes side by side like the stalls of a fair, the run-ups all in one direction.
struct Fair
{
    std::string folder;
    const Daylight* daylight = &days::kMorning;
    float edge = 0.0f; // z where the run-ups end
    float land = 0.0f; // height around them
    float side = 0.0f; // of the whole square
    std::vector<Lane> lanes;
    bool hasWater = false;
    std::vector<Sight> sights{};
    std::vector<Vector3> balloons{};
    uint32_t seed = 0;
    float autumn = 0.0f;
};

Stage MakeFair(const Fair& fair);
