#include "vehicle/crash_group.h"

#include "render/model.h"
#include "script/script_state.h"
#include "support/counting_device.h"
#include "support/fatal.h"
#include "writers/crash_writer.h"
#include "writers/model_writer.h"

#include <gtest/gtest.h>

namespace
{
constexpr float kMass = 1000.0f; // an impulse of 1000 counts as 1 in the panel's values

struct Vertex
{
    Vector3 position, normal;
    uint32_t colour = 0x00FFFFFF;
    Vector2 texture;
};

// An upright plate of 21 x 21 vertices, 2 m wide, that can be pushed in by half a metre.
class Plate : public testing::Test
{
protected:
    static constexpr int kSide = 21;

    Plate()
    {
        ModelSource source;
        source.materials = {{.name = "body"}};
        std::vector<Vertex> vertices;
        CrashSource::Surface metal;
        for (int i = 0; i < kSide * kSide; ++i)
        {
            const Vector3 place{i % kSide * 0.1f - 1, i / kSide * 0.1f - 1, 0};
            vertices.push_back({place, {0, 0, 1}, 0x00FFFFFF, {}});
            metal.points.push_back({place, place + Vector3{0, 0, -0.5f}, {0, 0, 1}, {0, 1, 0}});
        }
        source.surfaces = {
            ModelSource::Triangles(0, ModelVertex::PositionNormalColourTexture, vertices, {0, 1, kSide})};
        metal.vertices = source.surfaces[0].vertices;
        source.surfaces.push_back(source.surfaces[0]); // seen from further away
        source.surfaces[1].verticesOf = 0;
        source.nodes = {{"body", {}, {{0}, {1}}}};
        model_.emplace(WriteModel(source), "plate.kgm",
                       [&](const MaterialDescription&) { return &material_; });
        bytes_ = WriteCrashData({{{"body", {metal}}}});
        groups_.emplace();
        Read(*groups_, "CrashNominal = 60");
    }

    void Read(CrashGroups& groups, const std::string& nominal, const std::string& momentum = "{ 1, 12 }")
    {
        ScriptState panels;
        const std::string text =
            "body = { CrashMomentum = " + momentum + ", CrashVolume = { 0.5, 1.2 }, " + nominal + " }";
        panels.LoadBuffer(text, "panels");
        lua_call(panels.Interpreter(), 0, 0);
        groups.Read(bytes_, "plate.dat", panels, model_->nodes[0], {}, kMass);
    }

    CrashGroup& Metal() { return *groups_->Body(); }
    const CrashVertex& At(int x, int y) { return Metal().meshes[0]->vertices[(y + 10) * kSide + x + 10]; }
    Vertex Drawn(int x, int y)
    {
        Vertex vertex;
        std::memcpy(&vertex,
                    static_cast<const Vertex*>(model_->surfaces[0].vertexData) + (y + 10) * kSide + x + 10,
                    sizeof vertex);
        return vertex;
    }
    // Hits it from the front, in m/s of the whole car.
    bool Hit(float speed, const Vector3& place = {})
    {
        return Metal().Deform({{.position = place, .normal = {0, 0, -1}, .impulse = speed * kMass}});
    }

    CountingDevice device_;
    Material material_;
    std::optional<Model> model_;
    Bytes bytes_;
    std::optional<CrashGroups> groups_;
};

TEST_F(Plate, FoldsMostWhereItWasHit)
{
    EXPECT_TRUE(Hit(12));
    // (1 + 0.01) x 12 / 60 / 0.5 of the full depth, less what the stiffness absorbs.
    const float push = 1.01f * 12 / 60 / 0.5f, stiff = 1 - push / 2;
    const float amount = push * (1 - 0.5f * (1 - stiff * stiff));
    EXPECT_NEAR(At(0, 0).amount / 256.0f, amount, 0.01f);
    EXPECT_NEAR(Drawn(0, 0).position.z, -0.5f * amount, 0.002f);
    EXPECT_NEAR(Length(Drawn(0, 0).normal), 1.0f, 1e-3f);
    EXPECT_GT(Drawn(0, 0).normal.y, 0.2f);
    EXPECT_EQ(At(2, 0).amount, At(0, 0).amount) << "within a quarter of the radius all move equally";
    EXPECT_LT(At(6, 0).amount, At(0, 0).amount);
    EXPECT_GT(At(6, 0).amount, 0);
    EXPECT_EQ(At(9, 9).amount, 0) << "beyond 1.2 m";
    EXPECT_EQ(Drawn(0, 0).colour, 0xFFFFFFFF) << "shows the scratched skin";
    EXPECT_TRUE(Metal().meshes[0]->isDamaged);
    for (const Surface& level : model_->surfaces)
    {
        EXPECT_TRUE(level.flags & Surface::kVerticesChanged);
        EXPECT_EQ(level.vertexData, model_->surfaces[0].vertexData);
    }

    for (int i = 0; i < 30; ++i)
        Hit(20);
    EXPECT_EQ(At(0, 0).amount, 256);
    EXPECT_NEAR(Metal().GetBounds().rear, -0.5f, 0.002f);

    Metal().Restore();
    for (const int x : {-10, 0, 3, 10})
    {
        EXPECT_EQ(At(x, 0).amount, 0);
        EXPECT_NEAR(Drawn(x, 0).position.z, 0, 1e-6f);
        EXPECT_NEAR(Drawn(x, 0).position.x, x * 0.1f, 0.0006f);
        EXPECT_EQ(Drawn(x, 0).colour, 0x00FFFFFFu);
    }
    EXPECT_FALSE(Metal().meshes[0]->isDamaged);
}

TEST_F(Plate, BarelyMovesUnderImpactsFromElsewhere)
{
    EXPECT_FALSE(Hit(5, {0, 0, 2}));
    // From behind, only a hundredth of the impact counts.
    Metal().Deform({{.position = {}, .normal = {0, 0, 1}, .impulse = 12 * kMass}});
    EXPECT_LE(At(0, 0).amount, 2);
    EXPECT_EQ(Metal().FindNearestVertex({0.52f, -0.48f, 3}), &At(5, -5));

    // Contacts in the car's frame, above the threshold.
    EXPECT_FALSE(Metal().DeformShifted({{.position = {0, -0.4f, 0}, .normal = {0, 0, -1}, .impulse = kMass}},
                                       {0, 0.4f, 0}));
    EXPECT_TRUE(Metal().DeformShifted(
        {{.position = {0, -0.4f, 0}, .normal = {0, 0, -1}, .impulse = 12 * kMass}}, {0, 0.4f, 0}));
    EXPECT_GT(At(0, 0).amount, At(0, 5).amount);
}

TEST_F(Plate, IsRefusedWithWrongPanels)
{
    CrashGroups groups;
    EXPECT_FATAL(Read(groups, "CrashNominal = 60", "{ 5, 5 }"), "CrashMomentum");
    EXPECT_FATAL(Read(groups, "CrashNominal = 60", "nil"), "expected 2 numbers for CrashMomentum");
}
} // namespace
