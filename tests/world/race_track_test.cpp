#include "core/file.h"
#include "support/counting_device.h"
#include "support/database.h"
#include "support/fatal.h"
#include "support/work_folder.h"
#include "world/race_track.h"
#include "writers/byte_writer.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace
{
void WriteText(const std::filesystem::path& path, const std::string& text)
{
    std::filesystem::create_directories(path.parent_path());
    std::ofstream(path) << text;
}

TEST(StageTable, ComesFromThePathOfTheStage)
{
    const StageTable table = StageTable::FromPath("data/Tracks/Forest\\Forest1/B/");
    EXPECT_EQ(table.landscape, "Forest");
    EXPECT_EQ(table.track, "Forest1");
    EXPECT_EQ(table.stage, "B");
    EXPECT_FATAL(StageTable::FromPath("data/Tracks/Forest/Forest1/A"), "expected five folders");
}

TEST(Track, IsCurrentUntilReplacedOrDeleted)
{
    auto first = std::make_unique<Track>();
    EXPECT_EQ(GetCurrentTrack(), first.get());
    const auto second = std::make_unique<Track>();
    EXPECT_EQ(GetCurrentTrack(), second.get());
    first.reset();
    EXPECT_EQ(GetCurrentTrack(), second.get());
}

TEST(LightBasis, IsUprightForEverySunPosition)
{
    for (const Vector3& sun : {Vector3{3, 4, 0}, {-1, 0.2f, 5}, {0, 700, 0}})
    {
        const Matrix4 basis = LightBasis(sun);
        for (int row = 0; row < 3; ++row)
        {
            EXPECT_NEAR(Length(basis.Row(row)), 1.0f, 1e-5f);
            EXPECT_NEAR(Dot(basis.Row(row), basis.Row((row + 1) % 3)), 0.0f, 1e-5f);
        }
        EXPECT_NEAR(Dot(basis.Row(2), Normalized(-sun)), 1.0f, 1e-5f);
        EXPECT_NEAR(basis.Row(0).y, 0.0f, 1e-5f);
    }
}

// A script names the kind of ground, and the physics and the game each take what they need.
TEST(Surfaces, KnowTheirTyresByName)
{
    const WorkFolder folder;
    const TestDatabase database("Data.Physics.TireDynamics { Road { float a = 1 } Mud { float a = 1 } }");
    const auto load = [](const std::string& text, std::array<TrackSurface, kSurfaceCount>& surfaces)
    {
        WriteText("./surfaces.ked", text);
        std::array<PhysicsSurface, kSurfaceCount> physics{};
        LoadSurfaces("surfaces.ked", "Data.Physics.TireDynamics", physics, surfaces);
        return physics;
    };
    std::array<TrackSurface, kSurfaceCount> surfaces{};
    const auto physics =
        load("Surfaces = { { Dynamics = 'Unknown' }, { Dynamics = 'mud', Friction = 0.5, "
             "RoadEffect1 = { 2, 7 }, Sparks = 0.5, BodyCollision = true, CameraCollision = 1, "
             "RayCollision = 0 } }",
             surfaces);
    EXPECT_EQ(surfaces[0].tireDynamics, 0);
    EXPECT_EQ(surfaces[1].tireDynamics, 1);
    EXPECT_EQ(surfaces[1].roadEffect1, (std::array{2, 7}));
    EXPECT_FALSE(surfaces[1].sparks);
    EXPECT_EQ(physics[1].friction, 0.5f);
    EXPECT_EQ(physics[1].collisionMask, CollideBodies | CollideCameras);
    EXPECT_EQ(physics[0].collisionMask, 0u);

    std::string tooMany = "Surfaces = {";
    for (int i = 0; i < 65; ++i)
        tooMany += "{},";
    EXPECT_FATAL(load(tooMany + "}", surfaces), "expected at most 64 surfaces, not 65");
}
} // namespace
