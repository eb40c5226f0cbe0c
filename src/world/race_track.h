#pragma once

#include "core/byte_reader.h"
#include "world/reset_map.h"
#include "world/track.h"

#include <vector>

struct StartPoint
{
    Vector3 position;
    Matrix4 orientation; // rows: right, up and ahead of the car that stands there
};

// A line across the road at which laps are measured. The last one is the finish.
struct SplitPoint
{
    Vector3 left, right; // its ends on the map: y is 0
    Vector3 position;    // its middle
    Vector3 forward;     // across the line
    float halfWidth = 0.0f;
    // Where the road in sections has it: at its start when it lies beside the road.
    int sectionIndex = 0;
    float trackDistance = 0.0f; // metres from the start of the road
};

// The track of a race, with all that its rules ask for.
class RaceTrack : public Track
{
public:
    // Loads everything. `progress` may be null.
    RaceTrack(const TrackPaths& paths, int weather, LoadingProgress* progress);
    // Nothing yet: for tests, which load what they need.
    explicit RaceTrack(const TrackPaths& paths) : Track(paths) {}

    // The grid and the lines from the stage's scripts. The road in sections asks for them when it is
    // ready, as each line is found on it. False when the stage has no such script.
    bool LoadStartPoints();
    bool LoadSplitPoints();
    // Both from the file of the road's sections.
    void ReadAiPoints(ByteReader& file);

    std::vector<StartPoint> startPoints;
    std::vector<SplitPoint> splitPoints; // in the order of a lap
    ResetMap resetMap;

private:
    void PrepareSplitPoints();
};
