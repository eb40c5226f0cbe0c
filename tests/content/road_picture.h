#pragma once

#include "shapes/mesh.h"
#include "world/track_ai.h"

#include <span>
#include <string>

// Draws the road as the computer's drivers see it, from above and north up, into
// pictures/<name>.png: sections in shades by their bends, borders, racing line (red where it
// is tight), where cars are put back (green dots), and the ways that somebody drove. The ground
// lies below all that.
struct DrivenWay
{
    std::vector<Vector3> places;
    uint32_t colour = 0xFFFFFF;
};
void DrawRoad(const std::string& name, TrackAI& road, std::span<const Patch> ground = {},
              std::span<const DrivenWay> ways = {});
