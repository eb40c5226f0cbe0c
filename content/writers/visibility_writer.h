#pragma once

#include "core/byte_reader.h"
#include "core/maths.h"

#include <cstdint>
#include <vector>

// What can be seen from where, for a stage's file geometry/track_spvs.gen.
struct VisibilitySource
{
    // Parts the box into cells. A place behind the plane, where Dot(normal, place) + distance is not above
    // 0, goes on at the first child.
    struct Plane
    {
        Vector3 normal;
        float distance;
        // Later planes, or cells counted from -1 downwards.
        int behind, before;
    };

    Vector3 minimum, maximum;
    std::vector<Plane> planes{};            // the first parts the whole box
    std::vector<std::vector<bool>> cells{}; // for each cell the clusters that it sees
    std::vector<int16_t> clusters{};        // of each object; -1: it is never seen
};

Bytes WriteVisibility(const VisibilitySource& source);
