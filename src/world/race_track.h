#pragma once

#include "core/byte_reader.h"
#include "world/reset_map.h"
#include "world/track.h"

#include <vector>

struct StartPoint
{
    Vector3 position;
    Matrix4 orientation; // rows: right, up and forward for a car on it
};

// A line across the road for timing laps. The last one is the finish.
struct SplitPoint
{
    Vector3 left, right; // its ends on the map, with y = 0
    Vector3 position;    // its centre
    Vector3 forward;     // at right angles to the line
    float halfWidth = 0.0f;
    // Position along the road's sections, or the start of the road if the line is not on it.
    int sectionIndex = 0;
    float trackDistance = 0.0f; // m from the start of the road
};

// A race's track, with everything its rules need.
class RaceTrack : public Track
{
public:
    // Loads everything. `progress` may be null.
    RaceTrack(const TrackPaths& paths, int weather, LoadingProgress* progress);
    // Loads nothing, for tests that load only what they need.
    explicit RaceTrack(const TrackPaths& paths) : Track(paths) {}

    // Read the grid and the split points from the stage's scripts; false if there is no such script. TrackAI
    // calls them once the sections are ready, because each split point is located on them.
    bool LoadStartPoints();
    bool LoadSplitPoints();
    // Reads both from the file with the sections.
    void ReadAiPoints(ByteReader& file);

    std::vector<StartPoint> startPoints;
    std::vector<SplitPoint> splitPoints; // in lap order
    ResetMap resetMap;

private:
    void PrepareSplitPoints();
};
