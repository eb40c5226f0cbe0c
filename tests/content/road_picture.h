#pragma once

#include "shapes/mesh.h"
#include "world/track_ai.h"

#include <span>
#include <string>

struct DrivenWay
{
    std::vector<Vector3> places;
    uint32_t colour = 0xFFFFFF;
    const char* label = ""; // what the colour means
};

// Draws the track as computer drivers see it, from above with north up, into pictures/<name>.png:
// ground, sections and borders, and over them either the driven ways or, without any, the racing line
// (red in tight corners) with the reset points (green dots).
void DrawRoad(const std::string& name, TrackAI& road, std::span<const Patch> ground = {},
              std::span<const DrivenWay> ways = {});
