// Where cars start, where laps are measured, and between which lines the computer drives.
#include "builder/data_set.h"
#include "shapes/arena.h"
#include "shapes/circuit.h"

#include <cstdio>

namespace
{
std::string Triple(const Vector3& v)
{
    char text[64];
    std::snprintf(text, sizeof text, "{ %.3f, %.3f, %.3f }", v.x, v.y, v.z);
    return text;
}

std::string StartPoints(const std::vector<Station>& grid)
{
    // Cars fall the last bit onto their wheels.
    constexpr float kHeight = 0.6f;
    std::string script = "Startpoints = {\n  Count = " + std::to_string(grid.size()) + ",\n";
    for (const Station& place : grid)
        script += "  { Position = " + Triple(place.At(0, kHeight)) +
                  ",\n    Orientation = { x = " + Triple(place.right) + ", y = " + Triple(place.up) +
                  ", z = " + Triple(place.forward) + " } },\n";
    return script + "}\n";
}

std::string SplitPoints(const std::vector<Station>& gates)
{
    std::string script = "Count = " + std::to_string(gates.size()) + "\nSplitpoints = {\n";
    for (const Station& gate : gates)
        script += "  { Position = " + Triple(gate.place) + ", Left = " + Triple(gate.At(-circuit::kWall)) +
                  ", Right = " + Triple(gate.At(circuit::kWall)) + " },\n";
    return script + "}\n";
}

// Two closed lines of points, metres to the right of the course.
std::string BorderLines(const Course& course, float left, float right)
{
    constexpr int kPoints = 64;
    std::string script = "Count = 2\nSplines = {\n";
    for (const auto& [name, side] : {std::pair{"AIBorderLineRight", right}, {"AIBorderLineLeft", left}})
    {
        script += std::string("  ") + name + " = {\n    Count = " + std::to_string(kPoints) +
                  ",\n    ControlPoints = {\n";
        for (int i = 0; i < kPoints; ++i)
            script += "      " +
                      Triple(course.At(course.Length() * static_cast<float>(i) / kPoints).At(side)) + ",\n";
        script += "    },\n  },\n";
    }
    return script + "}\n";
}
} // namespace

void MakeFiles(DataSet& files)
{
    const std::string forest = "data/Tracks/Forest/Forest1/A/data/";
    constexpr float kBorder = circuit::kHalfWidth + 1.5f;
    files.Add(forest + "startpoints.ked", ToBytes(StartPoints(circuit::Grid())));
    files.Add(forest + "splitpoints.ked", ToBytes(SplitPoints(circuit::Gates())));
    files.Add(forest + "splines.ai", ToBytes(BorderLines(circuit::Line(), -kBorder, kBorder)));

    const std::string bowl = "data/Tracks/Arena/Arena1/A/data/";
    files.Add(bowl + "startpoints.ked", ToBytes(StartPoints(arena::Grid())));
    files.Add(bowl + "splines.ai", ToBytes(BorderLines(arena::Edge(), 0, arena::kFloor - 6)));
}
