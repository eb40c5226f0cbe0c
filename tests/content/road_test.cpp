#include "core/file.h"
#include "core/property_db.h"
#include "road_picture.h"
#include "world/race_track.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace
{
// The stages of the data set, with their roads.
class Roads : public testing::Test
{
protected:
    Roads()
    {
        KCORE::File::UseKFS(std::filesystem::absolute("../demo.kfs").c_str());
        PropertyDb::LoadBinaryDatabase("data/Database/Rallion2.db");
        AcquireTrackAI();
    }
    ~Roads() override
    {
        ReleaseTrackAI();
        PropertyDb::Shutdown();
        KCORE::File::UseKFS(nullptr);
    }
};
} // namespace

TEST_F(Roads, CarryGridsAndGates)
{
    struct Case
    {
        const char* folder;
        float shortest, longest; // m
        size_t gates;
    };
    for (const Case& c : {Case{"Forest/Forest1/A/", 1080, 1140, 4}, {"Arena/Arena1/A/", 160, 190, 0}})
    {
        SCOPED_TRACE(c.folder);
        RaceTrack track(TrackPaths{"", "", std::string("data/Tracks/") + c.folder});
        track.collisionMesh.Load(track.stagePath + "geometry/track_cdb2.gen");
        track.physicsSurfaces.fill({.collisionMask = 7});
        TrackAI& road = *GetTrackAI();
        road.Load(track);
        EXPECT_GT(road.TrackLength(), c.shortest);
        EXPECT_LT(road.TrackLength(), c.longest);
        EXPECT_EQ(track.startPoints.size(), 8u);
        ASSERT_EQ(track.splitPoints.size(), c.gates);
        for (const SplitPoint& gate : track.splitPoints)
            EXPECT_TRUE(gate.found);
        for (const StartPoint& place : track.startPoints)
            EXPECT_TRUE(road.FindSection(place.position, nullptr));
        for (const AISection& section : road.Routes()[0].sections)
            for (const Vector3& point : {section.leftPoint, section.racingPoint, section.rightPoint})
                EXPECT_LT(std::abs(point.y), 20) << "section " << section.index;
        // To look at: pictures/road-*.png.
        DrawRoad("road-" + std::string(c.folder, std::string(c.folder).find('/')), road);
    }
}
