#include "support/counting_device.h"
#include "support/fatal.h"
#include "world/static_tree.h"
#include "world/track_geometry.h"
#include "writers/byte_writer.h"
#include "writers/track_geometry_writer.h"

#include <gtest/gtest.h>

#include <cstring>

namespace
{
struct Vertex
{
    Vector3 position;
    uint32_t colour;
    Vector2 texture;
};

class StageGeometry : public testing::Test
{
protected:
    StageGeometry()
    {
        reading_.makeMaterial = [this](const MaterialDescription& description)
        {
            Material& material = materials_.emplace_back();
            material.name = description.name;
            material.blendMode = description.blendMode;
            material.bucket = 3;
            return &material;
        };
        const std::vector<Vertex> corners = {
            {{0, 0, 0}, 1, {}}, {{0, 2, 0}, 0xFF123456, {}}, {{4, 0, 0}, 0, {}}};
        stage_.materials = {{.name = "wood"}, {.name = "glass", .blendMode = 1}};
        for (const uint32_t material : {0, 1})
            stage_.surfaces.push_back(
                ModelSource::Triangles(material, ModelVertex::PositionColourTexture, corners, {0, 1, 2}));
        stage_.models = {{0, 1}, {1}};
        stage_.states = {{{0, 1}, {{}, {1, 1, 1}}}};
        stage_.kinds = {{0}};
    }

    TrackGeometry& Read()
    {
        const TrackGeometryFiles files = WriteTrackGeometry(stage_);
        StaticTree tree;
        tree.Read(files.tree, "tree");
        geometry_ = std::make_unique<TrackGeometry>();
        geometry_->Read(files.geometry, "stage.w32", reading_, tree);
        return *geometry_;
    }

    CountingDevice device_;
    std::deque<Material> materials_;
    TrackGeometrySource stage_;
    TrackGeometry::Source reading_;
    std::unique_ptr<TrackGeometry> geometry_;
};

TEST_F(StageGeometry, TakesColoursFromTheWeathersTable)
{
    reading_.colours = {0xFFAAAAAA, 0xFFBBBBBB};
    const Surface& surface = Read().surfaces[0];
    const std::byte* vertices = surface.vertexBuffer->LockRange(0, 0);
    const auto colour = [&](int vertex)
    {
        Vertex v;
        std::memcpy(&v, vertices + vertex * sizeof v, sizeof v);
        return v.colour;
    };
    EXPECT_EQ(colour(0), 0xFFBBBBBB);
    EXPECT_EQ(colour(1), 0xFF123456) << "a colour of its own";
    EXPECT_EQ(colour(2), 0xFFAAAAAA);

    reading_.colours.pop_back();
    EXPECT_FATAL(Read(), "colour 1 of 1 in vertexcolors");
}

TEST_F(StageGeometry, HasWhatBelongsToTheStage)
{
    constexpr uint32_t kA = 0x2000, kB = 0x4000;
    stage_.dummies = {{"of all", {}, kA | kB}, {"of A", {}, kA}, {"of B", {}, kB}};
    stage_.things = {{"gate1", "Gate", {}, 0, {}, kB}, {"gate2", "Gate", {}, 0, 0, kA}};
    stage_.groupCount = 1;
    reading_.variant = kB;
    const TrackGeometry& geometry = Read();
    ASSERT_EQ(geometry.dummies.size(), 2u);
    EXPECT_EQ(geometry.dummies[1].name, "of B");
    ASSERT_EQ(geometry.placements.size(), 1u);
    EXPECT_EQ(geometry.placements[0].name, "gate1");
    EXPECT_EQ(geometry.placements[0].kind, "Gate");
    EXPECT_EQ(geometry.placements[0].group, -1);
}

// A body rotates about its shape's origin, which must be inside its box.
TEST_F(StageGeometry, SkipsObjectsWhoseBoxMissesTheirOrigin)
{
    const struct
    {
        float offset, half, expected; // 0 if it is never created
    } rows[] = {{0.5f, 1, 1},
                {0.5f, 0.45f, 0.55f}, // by 5 cm
                {2, 1.85f, 2.2f},
                {0.5f, 0.3f, 0},
                {0, 0.001f, 0.025f}};
    for (const auto& row : rows)
    {
        stage_.states[0].box = {{0, row.offset, 0}, {1, row.half, 1}};
        stage_.things = {{"gate", "Gate", {}}};
        const TrackGeometry& geometry = Read();
        EXPECT_EQ(geometry.definitions[0].stateCount, row.expected > 0 ? 1 : 0) << row.offset;
        EXPECT_EQ(geometry.placements.size(), row.expected > 0 ? 1u : 0u) << row.offset;
        if (row.expected > 0)
        {
            EXPECT_NEAR(geometry.definitions[0].intact.shape.box.half.y, row.expected, 1e-5f) << row.offset;
        }
    }
}

TEST_F(StageGeometry, DrawsObjectsTogetherAndInMoreDetailNearby)
{
    reading_.lodDistances = {0, 30, 80};
    const TrackGeometry& geometry = Read();
    const LodTable& lods = geometry.definitions[0].intact.lods;
    ASSERT_EQ(lods.count, 2);
    EXPECT_EQ(lods.levels[0].mesh, &geometry.meshes[0]);
    EXPECT_EQ(lods.levels[1].switchDistance, 30);
    EXPECT_EQ(geometry.surfaces[0].Bucket(), 1);
    EXPECT_EQ(geometry.surfaces[1].Bucket(), 3) << "blended objects keep their bucket";
}

// In the old format, each object names its own shapes.
TEST_F(StageGeometry, IsReadFromOldFiles)
{
    ByteWriter file;
    const auto write = [&](const auto&... values) { (file.Write(values), ...); };
    const auto gap = [&](size_t bytes) { file.WriteBytes(Bytes(bytes)); };
    write(0x10003u);
    gap(7 * 4); // no materials, streams, surfaces, decorations, colours, images or trees; and no matrix
    write(1u);
    gap(8 + 1);
    write(Vector3{0, 1, 0}, Vector3{1, 2, 0}, 0u, 0u); // a model without surfaces
    write(0u, 0u, 2u);
    for (int i = 0; i < 2; ++i)
    {
        gap(4 + 2);
        write(0x2000u, 0xFFFFFFFFu, Matrix4(), 1u, 0u);
    }
    StaticTree tree;
    TrackGeometry geometry;
    geometry.Read(file.Take(), "old.w32", reading_, tree);
    ASSERT_EQ(geometry.placements.size(), 2u);
    EXPECT_EQ(geometry.placements[0].definition, geometry.placements[1].definition);
    const Box& box = geometry.placements[0].definition->intact.shape.box;
    EXPECT_EQ(box.centre.y, 1);
    EXPECT_EQ(box.half.y, 2);
    EXPECT_EQ(box.half.z, 0.025f);
}
} // namespace
