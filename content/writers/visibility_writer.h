#pragma once

#include "core/byte_reader.h"
#include "core/maths.h"

#include <cstdint>
#include <vector>

// What is visible from where, for a stage's geometry/track_spvs.gen.
struct VisibilitySource
{
    // Divides the box into cells. A position behind the plane, where Dot(normal, position) + distance is 0 or
    // less, continues at the first child.
    struct Plane
    {
        Vector3 normal;
        float distance;
        // Indices of later planes, or cells as -1, -2 and so on.
        int behind, before;
    };

    Vector3 minimum, maximum;
    std::vector<Plane> planes{};            // the first divides the whole box
    std::vector<std::vector<bool>> cells{}; // for each cell, the clusters visible from it
    std::vector<int16_t> clusters{};        // of each object; -1 if it is never visible
};

Bytes WriteVisibility(const VisibilitySource& source);
