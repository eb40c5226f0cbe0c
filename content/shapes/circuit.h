#pragma once

#include "shapes/scenery.h"
#include "shapes/sights.h"
#include "shapes/stage.h"

// Standing water on the road. Wheels splash through it.
struct Puddle
{
    float at, side; // m along the road, and to the right of its middle
    float length, width;
};

// A section of the road with a different surface.
struct Stretch
{
    Ground ground;
    float from, to; // m along the road
};

// Short grass on the verge, and shade-loving plants behind the walls.
std::vector<PlantBelt> VergePlants();

// A closed road through the countryside. Everything about it is derived from its centre line.
struct Circuit
{
    std::string folder;                         // of the track: "data/Tracks/Forest/Forest1/"
    const Daylight* daylight = &days::kEvening; // at night there are floodlights along the road
    std::vector<Vector3> points;                // centre line, in the driving direction
    Banking banking{.lean = 0.08f};
    std::vector<Crest> crests{};
    Ground surface = Ground::Road; // loose surfaces have no kerbs
    std::vector<Stretch> stretches{};
    std::vector<Puddle> puddles{};
    std::optional<SideRoadPlan> sideRoad{}; // of gravel, between plank fences
    Ground shoulder = Ground::Grass;        // between the road and the fence
    Ground fence = Ground::Boards;          // the side that faces the road
    float fenceHeight = 1.1f;
    float halfWidth = 6.0f;              // of the road
    float verge = 1.5f;                  // beside the road, where computer drivers still drive
    float wall = 13.0f;                  // from the centre line
    float finish = 100.0f;               // from the first point to the finish line
    bool isReversed = false;             // the same place in the reverse direction
    float land = 720.0f;                 // side length of the square around it
    uint32_t seed = 0;                   // for hills and woods
    std::vector<Stage::PropRow> props{}; // the same in both directions
    std::vector<Lake> lakes{};
    std::vector<Vector3> balloons{}; // landmarks visible from far away
    std::vector<Sight> sights{};     // landmarks along the road
    // Landmarks out of the cars' reach: adding some changes no race.
    std::vector<Sight> scenery{};
    Flora flora{};
    float autumn = 0.0f;    // share of the leaves that have turned
    Colour meadow{1, 1, 1}; // multiplies the colour of the grass
    bool isIsland = false;  // in a lake, visible through the fences
    bool isFair = false;    // with garlands over the road and lights on the fences
    std::vector<PlantBelt> plants = VergePlants();
};

Stage MakeCircuit(const Circuit& circuit);
