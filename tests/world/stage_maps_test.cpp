#include "core/file.h"
#include "support/fatal.h"
#include "support/work_folder.h"
#include "world/effect_map.h"
#include "world/reset_map.h"
#include "world/track.h"
#include "writers/collision_mesh_writer.h"

#include <gtest/gtest.h>

#include <fstream>

namespace
{
// Each cell holds its column plus its row, modulo 16.
Bytes Cells(int side)
{
    Bytes cells(static_cast<size_t>(side) * side / 2);
    for (int row = 0; row < side; ++row)
        for (int column = 0; column < side; ++column)
            cells[(row * side + column) / 2] |=
                static_cast<std::byte>(((column + row) & 15) << (column % 2 * 4));
    return cells;
}

void WriteText(const char* path, const char* text)
{
    std::ofstream(path) << text;
}

TEST(ResetMap, FindsTheCellOfAPoint)
{
    const WorkFolder folder;
    ResetMap map;
    map.Load(".");
    EXPECT_EQ(map.Lookup({0, 0, 0}), 0) << "without a file nothing is forbidden";

    ASSERT_TRUE(KCORE::WriteWholeFile("resetmap.4b", Cells(256)));
    WriteText("resetmap.ked", "ResetMapTopLeft = { -256, 128 } ResetMapBottomRight = { 256, -128 }");
    map.Load(".");
    const struct
    {
        float x, z;
        int cell;
    } rows[] = {
        {-256, 128, 0},     {-253, 128, 1}, // 2 m per column
        {-256, 126.5f, 1},                  // 1 m per row, towards the viewer
        {-240, 125.5f, 10}, {255.9f, 128, 15}, {256, 128, 0}, {0, 128.1f, 0}, {0, -128, 0},
    };
    for (const auto& row : rows)
        EXPECT_EQ(map.Lookup({row.x, 50, row.z}), row.cell) << row.x << ", " << row.z;

    WriteText("resetmap.ked", "ResetMapTopLeft = { 5, 5 } ResetMapBottomRight = { 5, -5 }");
    EXPECT_FATAL(map.Load("."), "expected two corners");
}

TEST(EffectMap, FindsTheCellBelow)
{
    const WorkFolder folder;
    Track track;
    CollisionMeshSource ground;
    for (const auto& [x, z] : {std::pair{0.0f, 0.0f}, {0.0f, 256.0f}, {256.0f, 0.0f}, {256.0f, 256.0f}})
        ground.vertices.push_back({{x, 0, z}, {x / 256, z / 256}});
    ground.triangles = {{{0, 1, 2}}, {{2, 1, 3}}};
    track.collisionMesh.Read(WriteCollisionMesh(ground), "ground");

    EXPECT_EQ(track.effectMap.Sample({5.75f, 1, 0}, 6), 0) << "no map";
    for (const int side : {256, 512})
    {
        const float cell = 256.0f / static_cast<float>(side);
        ASSERT_TRUE(KCORE::WriteWholeFile("effectmap.4b", Cells(side)));
        track.effectMap.Load(".");
        EXPECT_EQ(track.effectMap.Sample({cell * 5.75f, 1, cell * 0.75f}, 6), 5) << side;
        EXPECT_EQ(track.effectMap.Sample({cell * 6.75f, 1, cell * 2.75f}, 6), 8) << side;
        EXPECT_EQ(track.effectMap.Sample({256, 1, 0}, 6), 15) << "the last column, " << side;
        EXPECT_EQ(track.effectMap.Sample({cell * 5.75f, 7, 0}, 6), 0) << "too high";
    }
    ASSERT_TRUE(KCORE::WriteWholeFile("effectmap.4b", Bytes(1000)));
    EXPECT_FATAL(track.effectMap.Load("."), "expected 32768 or 131072 bytes, not 1000");
}
} // namespace
