#include "app/event_manager.h"
#include "camera/camera_manager.h"
#include "content/road.h"
#include "core/file.h"
#include "physics/rigid_body.h"
#include "vehicle/player.h"
#include "world/track.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

namespace
{
constexpr float kStep = 0.01f;

// A lap of Pine Hollow along the middle of its road, seen through the cameras of the data set.
class Lap : public ::testing::Test
{
protected:
    Lap()
    {
        KCORE::File::UseKFS("../demo.kfs");
        PropertyDb::LoadBinaryDatabase("data/Database/Rallion2.db");
        AcquireEventManager();
        track_.emplace(TrackPaths{"", "", "data/Tracks/Forest/Forest1/A/"});
        track_->collisionMesh.Load(track_->stagePath + "geometry/track_cdb2.gen");
        for (PhysicsSurface& surface : track_->physicsSurfaces)
            surface.collisionMask = CollideBodies | CollideCameras | CollideRays;
        cameras_.emplace();
        cameras_->CreatePlayerCameras(1);
        cameras_->LoadTrackCameras(*track_);
        cameras_->LoadCarCameras(player_, "data/cars/car_1/");
        cameras_->GetEntry(0).SetPlayer(&player_);
        subject_.car = subject_.driver = subject_.driverHips = &car_;
    }
    ~Lap() override
    {
        cameras_.reset();
        track_.reset();
        ReleaseEventManager();
        PropertyDb::Shutdown();
        KCORE::File::UseKFS(nullptr);
    }

    // Calls `look` after each step, with the metres driven.
    template <typename Look> void Drive(GameCamera& camera, float speed, float aside, Look look)
    {
        for (float driven = 0.0f; driven < RoadLength(); driven += speed * kStep)
        {
            Matrix4 pose = RoadAt(driven);
            pose.SetTranslation(TransformPoint({aside, 0.45f, 0}, pose));
            car_.SetPose(pose);
            car_.linearVelocity = pose.Row(2) * speed;
            camera.Update(kStep, subject_);
            look(driven);
        }
    }

    // Whether something solid lies between two places.
    bool IsHidden(const Vector3& from, const Vector3& to) const
    {
        const Vector3 way = to - from;
        const RayQuery query{.maxDistance = Length(way), .surfaces = track_->physicsSurfaces.data()};
        return track_->collisionMesh.CastRay(query, from, Normalized(way), nullptr, CollideBodies);
    }

    Player player_{1};
    RigidBody car_;
    CameraSubject subject_;
    std::optional<Track> track_;
    std::optional<CameraManager> cameras_;
};

TEST_F(Lap, NoCameraOfACarEntersAWallOrTheGround)
{
    PlayerCamera& camera = cameras_->GetEntry(0).playerCamera;
    ASSERT_EQ(cameras_->CarCameras(player_)->size(), 5);
    for (const bool looksBack : {false, true})
        for (int view = 0; view < 5; ++view)
            for (const float aside : {0.0f, -11.5f, 11.5f}) // along the walls
            {
                subject_.looksBack = looksBack;
                camera.SelectCamera(view);
                int hidden = 0;
                float lowest = 100.0f;
                Drive(camera, 30, aside,
                      [&](float)
                      {
                          const Vector3 eye = camera.node.local.Translation();
                          hidden += IsHidden(car_.Position() + Vector3{0, 0.5f, 0}, eye);
                          RayHit ground;
                          const RayQuery query{.surfaces = track_->physicsSurfaces.data(), .nearest = true};
                          if (track_->collisionMesh.CastRay(query, eye + Vector3{0, 3, 0}, {0, -1, 0},
                                                            &ground, CollideBodies))
                              lowest = std::min(lowest, ground.distance - 3);
                      });
                EXPECT_EQ(hidden, 0) << "camera " << view << ", " << aside << ", back " << looksBack;
                EXPECT_GT(lowest, 0.2f) << "camera " << view << ", " << aside << ", back " << looksBack;
            }
}

TEST_F(Lap, TheCamerasOfTheTrackSeeAllOfIt)
{
    CameraEntry& entry = cameras_->GetEntry(0);
    entry.ShowTrackCamera(true);
    for (const float speed : {18.0f, 28.0f, 45.0f})
    {
        std::vector<float> cuts;
        const CameraRig* shown = nullptr;
        int cutCount = entry.trackCamera.node.cuts, hidden = 0;
        Drive(entry.trackCamera, speed, 0,
              [&](float driven)
              {
                  const GameCamera& camera = entry.trackCamera;
                  shown = camera.GetDefinition();
                  ASSERT_EQ(shown->GetDefinition().position, KeyedPosition)
                      << "at " << driven << " none sees the car";
                  if (camera.node.cuts != cutCount)
                      cuts.push_back(driven / speed);
                  cutCount = camera.node.cuts;
                  hidden += IsHidden(camera.node.local.Translation(), car_.Position() + Vector3{0, 1, 0});
              });
        EXPECT_GE(cuts.size(), 6) << speed;
        for (size_t i = 1; i < cuts.size(); ++i)
            EXPECT_GE(cuts[i] - cuts[i - 1], 2.49f) << speed;
        EXPECT_EQ(hidden, 0) << speed;
    }
}
} // namespace
