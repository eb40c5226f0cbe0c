#include "physics/bullet_scene.h"
#include "physics/our_scene.h"
#include "support/row.h"

#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>

#include <cstdio>
#include <random>

namespace
{
constexpr int kSteps = 1000;

// Both engines run the scene from its start in each round.
struct Duel
{
    Duel(PlannedScene scene, int solverIterations)
        : plan(std::move(scene)), bulletGround(plan.ground), iterations(solverIterations)
    {
        ground.Read(WriteCollisionMesh(plan.ground), "the benchmark's ground");
    }

    void RunOurs()
    {
        ours.Clear();
        OurScene scene(plan, ground);
        scene.Run(kSteps, ours);
        check = scene.Check();
    }
    void RunBullet()
    {
        bullet.Clear();
        BulletScene(plan, bulletGround, iterations).Run(kSteps, bullet);
    }

    PlannedScene plan;
    CollisionMesh ground;
    BulletGround bulletGround;
    int iterations;
    SceneRun ours, bullet;
    std::string check;
};

// Time for each step of each body that is awake, or for the whole thousand steps.
BenchRow DuelRow(const char* name, PlannedScene (*plan)(), int solverIterations, bool perAwakeBody)
{
    auto duel = std::make_shared<std::shared_ptr<Duel>>();
    BenchRow row{name, [=]
                 {
                     *duel = std::make_shared<Duel>(plan(), solverIterations);
                     return BenchRow::Sides{[=] { (*duel)->RunOurs(); }, [=] { (*duel)->RunBullet(); }};
                 }};
    row.ourUnits = [=] { return perAwakeBody ? (*duel)->ours.AwakeSteps() : 1.0; };
    row.yardstickUnits = [=] { return perAwakeBody ? (*duel)->bullet.AwakeSteps() : 1.0; };
    row.remarks = [=]
    {
        return (*duel)->ours.Summary("ours") + "; " + (*duel)->check + "\n" +
               (*duel)->bullet.Summary("yardstick");
    };
    return row;
}

const BenchRegistration pileUp(DuelRow("physics-pileup", PileUp, 1, true));
const BenchRegistration pileUpDefault(DuelRow("physics-pileup-10-iterations", PileUp, 10, true));
const BenchRegistration rest(DuelRow(
    "physics-rest", [] { return RestingCrates(1000); }, 1, false));

struct TestRay
{
    Vector3 origin, direction;
};

// Half of them straight down, half along the ground.
std::vector<TestRay> Rays()
{
    std::mt19937 random(7);
    const auto between = [&](float low, float high)
    { return low + (high - low) * static_cast<float>(random() >> 8) / (1 << 24); };
    std::vector<TestRay> rays;
    for (int i = 0; i < 20000; ++i)
    {
        const float x = between(-80.0f, 80.0f), z = between(-80.0f, 80.0f), angle = between(0.0f, 6.28f);
        const bool isDown = i % 2 == 0;
        rays.push_back({{x, GroundHeight(x, z) + (isDown ? 5.0f : 0.8f), z},
                        isDown ? Vector3{0, -1, 0} : Vector3{std::cos(angle), 0.0f, std::sin(angle)}});
    }
    return rays;
}

const BenchRegistration
    rays({"physics-rays", []
          {
              constexpr float kLength = 100.0f;
              auto duel = std::make_shared<Duel>(PlannedScene{PileUp().ground, {}, {}}, 1);
              auto rays = std::make_shared<std::vector<TestRay>>(Rays());
              auto surfaces = std::make_shared<std::vector<PhysicsSurface>>(kSurfaceCount);
              for (PhysicsSurface& surface : *surfaces)
                  surface.collisionMask = 7;

              return BenchRow::Sides{
                  [=]
                  {
                      RayQuery query;
                      query.maxDistance = kLength;
                      query.surfaces = surfaces->data();
                      query.nearest = true;
                      float sum = 0.0f;
                      for (const TestRay& ray : *rays)
                      {
                          RayHit hit;
                          if (duel->ground.TraceRay(query, ray.origin, ray.direction, &hit, CollideRays))
                              sum += hit.distance;
                      }
                      Keep(sum);
                  },
                  [=]
                  {
                      float sum = 0.0f;
                      for (const TestRay& ray : *rays)
                      {
                          const btVector3 from(ray.origin.x, ray.origin.y, ray.origin.z);
                          const btVector3 way(ray.direction.x, ray.direction.y, ray.direction.z);
                          btCollisionWorld::ClosestRayResultCallback hit(from, from + way * kLength);
                          hit.m_flags = btTriangleRaycastCallback::kF_FilterBackfaces;
                          btCollisionWorld::rayTestSingle(
                              btTransform(btQuaternion::getIdentity(), from),
                              btTransform(btQuaternion::getIdentity(), hit.m_rayToWorld),
                              &duel->bulletGround.object, duel->bulletGround.shape.get(),
                              btTransform::getIdentity(), hit);
                          if (hit.hasHit())
                              sum += hit.m_closestHitFraction * kLength;
                      }
                      Keep(sum);
                  }};
          }});
} // namespace
