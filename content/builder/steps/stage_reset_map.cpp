// Where nobody may be: beyond the end of the world, where cars would fall for ever.
#include "builder/data_set.h"
#include "shapes/stage.h"

#include <cmath>
#include <cstdio>

namespace
{
constexpr int kSide = 256;
constexpr float kBeyond = 40.0f; // m of the map behind the world's end
constexpr float kBefore = 25.0f; // m before it, so that nobody sees over the edge

Bytes Cells(float worldHalf)
{
    const float mapHalf = worldHalf + kBeyond;
    Bytes cells(kSide * kSide / 2);
    for (int row = 0; row < kSide; ++row)
        for (int column = 0; column < kSide; ++column)
        {
            const auto fromMiddle = [mapHalf](int cell)
            { return std::abs((static_cast<float>(cell) + 0.5f) / kSide * 2 - 1) * mapHalf; };
            const bool isForbidden = std::max(fromMiddle(row), fromMiddle(column)) > worldHalf - kBefore;
            const int cell = row * kSide + column;
            if (isForbidden)
                cells[cell / 2] |= std::byte{1} << (cell % 2 * 4);
        }
    return cells;
}
} // namespace

void MakeFiles(DataSet& files)
{
    for (const Stage& stage : Stages())
    {
        // Its rows run from the far end, where z is largest, towards us.
        const float half = stage.worldHalf + kBeyond;
        char corners[128];
        std::snprintf(corners, sizeof corners,
                      "ResetMapTopLeft = { %g, %g }\nResetMapBottomRight = { %g, %g }\n", -half, half, half,
                      -half);
        files.Add(stage.folder + "data/resetmap.4b", Cells(stage.worldHalf));
        files.Add(stage.folder + "data/resetmap.ked", ToBytes(corners));
    }
}
