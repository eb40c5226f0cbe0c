// What cars touch, where they start, where laps are measured, and between which lines the computer drives.
#include "builder/data_set.h"
#include "shapes/arena.h"
#include "shapes/circuit.h"
#include "writers/collision_mesh_writer.h"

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

Bytes CollisionMesh(const std::vector<Patch>& patches)
{
    // The stage's light and effect maps cover the whole world.
    constexpr float kWorld = 1024.0f;
    CollisionMeshSource source;
    for (const Patch& patch : patches)
    {
        const int surface = LookOf(patch.ground).surface;
        if (surface < 0)
            continue;
        const auto first = static_cast<uint32_t>(source.vertices.size());
        for (const Corner& corner : patch.corners)
            source.vertices.push_back(
                {corner.position, {corner.position.x / kWorld + 0.5f, 0.5f - corner.position.z / kWorld}});
        for (size_t i = 0; i < patch.triangles.size(); i += 3)
            source.triangles.push_back(
                {{first + patch.triangles[i], first + patch.triangles[i + 1], first + patch.triangles[i + 2]},
                 static_cast<uint8_t>(surface),
                 patch.ground <= Ground::Earth});
    }
    return WriteCollisionMesh(source);
}
} // namespace

void MakeFiles(DataSet& files)
{
    const std::string forest = "data/Tracks/Forest/Forest1/A/";
    constexpr float kBorder = circuit::kHalfWidth + 1.5f;
    files.Add(forest + "geometry/track_cdb2.gen", CollisionMesh(circuit::Shape()));
    files.Add(forest + "data/startpoints.ked", ToBytes(StartPoints(circuit::Grid())));
    files.Add(forest + "data/splitpoints.ked", ToBytes(SplitPoints(circuit::Gates())));
    files.Add(forest + "data/splines.ai", ToBytes(BorderLines(circuit::Line(), -kBorder, kBorder)));

    const std::string bowl = "data/Tracks/Arena/Arena1/A/";
    files.Add(bowl + "geometry/track_cdb2.gen", CollisionMesh(arena::Shape()));
    files.Add(bowl + "data/startpoints.ked", ToBytes(StartPoints(arena::Grid())));
    files.Add(bowl + "data/splines.ai", ToBytes(BorderLines(arena::Edge(), 0, arena::kFloor - 6)));
}
