// Forbidden areas: at the end of the world, where cars would fall forever, they are reset. Off the course,
// racers get a warning and may ask for a reset, and a stunt has failed.
#include "builder/data_set.h"
#include "shapes/stage.h"

#include <cmath>
#include <cstdio>

namespace
{
constexpr int kSide = 256;
constexpr float kBeyond = 40.0f; // m of the map beyond the end of the world
constexpr float kBefore = 25.0f; // m in front of it, so that nobody sees over the edge

constexpr float kBehindWall = 4.0f; // m beside the course that still count as on it
constexpr float kOverEdge = 4.0f;   // m past the end of a run-up, where a car's rear wheels may still be on
                                    // the road

int CellAt(const Stage& stage, float x, float z)
{
    constexpr int kPutBack = 1, kOffCourse = 2;
    if (std::max(std::abs(x), std::abs(z)) > stage.worldHalf - kBefore)
        return kPutBack;
    const bool isOff = stage.isCircuit &&
                       stage.line.FindNearest(x, z).away > stage.gateHalfWidth + kBehindWall &&
                       (!stage.sideRoad || stage.sideRoad->Away(x, z) > SideRoad::kFence + kBehindWall);
    return isOff || (stage.edge && z > *stage.edge + kOverEdge) ? kOffCourse : 0;
}

// The rows start at the far end, where z is largest.
Bytes Cells(const Stage& stage)
{
    const float mapHalf = stage.worldHalf + kBeyond;
    Bytes cells(kSide * kSide / 2);
    for (int row = 0; row < kSide; ++row)
        for (int column = 0; column < kSide; ++column)
        {
            const auto place = [mapHalf](int cell)
            { return ((static_cast<float>(cell) + 0.5f) / kSide * 2 - 1) * mapHalf; };
            const int cell = row * kSide + column;
            cells[cell / 2] |= static_cast<std::byte>(CellAt(stage, place(column), -place(row)))
                               << (cell % 2 * 4);
        }
    return cells;
}
} // namespace

void MakeFiles(DataSet& files)
{
    for (const Stage& stage : Stages())
    {
        const float half = stage.worldHalf + kBeyond;
        char corners[128];
        std::snprintf(corners, sizeof corners,
                      "ResetMapTopLeft = { %g, %g }\nResetMapBottomRight = { %g, %g }\n", -half, half, half,
                      -half);
        files.Add(stage.folder + "data/resetmap.4b", Cells(stage));
        files.Add(stage.folder + "data/resetmap.ked", ToBytes(corners));
    }
}
