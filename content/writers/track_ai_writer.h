#pragma once

#include "core/byte_reader.h"
#include "core/maths.h"

#include <vector>

// A stage's road in sections, for its data/trackai.bin, with the grid and the timing lines.
struct TrackAISource
{
    // From its start line across the road to that of the next section.
    struct Section
    {
        Vector3 left, right; // ends of the start line
        Vector3 racing;      // where the racing line crosses it
        bool resetAllowed = true;
        float speedLimit = 0.0f; // km/h for computer drivers; 0 for none
        float inset = 1.8f;      // m to keep clear of both ends
    };
    // The first route is the circuit. Others leave it at section `fork` and rejoin it at section `join`.
    struct Route
    {
        std::vector<Section> sections;
        int fork = 0, join = 0;
        int kind = 0;                             // 2: hidden until a human has driven it
        float weight = 0.5f;                      // 0: every computer driver takes it, 1: none does
        float minimumSpeed = 0, maximumSpeed = 0; // km/h for computer drivers who take it; 0 for no limit
        int playerLimit = 2;
    };
    struct StartPoint
    {
        Vector3 position, right, up, forward;
    };
    struct SplitPoint
    {
        Vector3 position, left, right;
    };

    std::vector<Route> routes;
    std::vector<StartPoint> startPoints;
    std::vector<SplitPoint> splitPoints; // the last is the finish line
};

Bytes WriteTrackAI(const TrackAISource& source);
