/*
 * Registers the physics comparisons with Bullet: whole scenes stepped by both engines, and rays
 * cast against the ground. A Duel keeps the plan and both grounds over all rounds, while each
 * round builds a fresh scene from them. RayDuel does the same for a fixed list of rays. The rows
 * create these objects only when they are set up, and their units and remarks read the results of
 * the latest round.
 */
#include "physics/bullet_scene.h"
#include "physics/our_scene.h"
#include "support/row.h"

#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>

#include <random>

namespace
{
constexpr int kSteps = 1000;

// In each round, both engines run the scene from its start.
struct Duel
{
    Duel(PlannedScene scene, int solverIterations)
        : plan(std::move(scene)), bulletGround(plan.ground), iterations(solverIterations)
    {
        ground.Read(WriteCollisionMesh(plan.ground), "the benchmark's ground");
    }

    void RunOurs()
    {
        // Each round replaces the records of the one before, so the summary describes the latest
        // round.
        ours.Clear();
        OurScene scene(plan, ground);
        scene.Run(kSteps, ours);
        // Has to happen while the scene still exists; the text outlives it.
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

// Time per step and awake body, or for all thousand steps.
BenchRow DuelRow(const char* name, PlannedScene (*plan)(), int solverIterations, bool perAwakeBody)
{
    // The outer pointer exists from registration on and is shared by all the functions below. The
    // inner one stays empty until the row is set up, so units and remarks may be asked for only
    // after that.
    auto duel = std::make_shared<std::shared_ptr<Duel>>();
    BenchRow row{name, [=]
                 {
                     *duel = std::make_shared<Duel>(plan(), solverIterations);
                     return BenchRow::Sides{[=] { (*duel)->RunOurs(); }, [=] { (*duel)->RunBullet(); }};
                 }};
    // If 50 bodies stay awake for all thousand steps, the time is divided by 50,000. Otherwise the
    // whole run is one unit.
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
// The crates start asleep, so there is no useful number of awake bodies to divide by.
const BenchRegistration rest(DuelRow(
    "physics-rest", [] { return RestingCrates(1000); }, 1, false));

// Twenty thousand rays look for the nearest ground, half of them straight down and half along it.
class RayDuel
{
public:
    RayDuel() : bulletGround_(PileUp().ground)
    {
        ground_.Read(WriteCollisionMesh(PileUp().ground), "the benchmark's ground");
        // Gives every surface the category that CastOurs asks for.
        for (PhysicsSurface& surface : surfaces_)
            surface.collisionMask = CollideRays;

        // A fixed seed, so each run casts the same rays.
        std::mt19937 random(7);
        // The upper 24 of 32 random bits fit exactly into a float, and divided by 2^24 they give a
        // fraction from 0 to just below 1.
        const auto between = [&](float low, float high)
        { return low + (high - low) * static_cast<float>(random() >> 8) / (1 << 24); };
        for (int i = 0; i < 20000; ++i)
        {
            const float x = between(-80.0f, 80.0f), z = between(-80.0f, 80.0f), angle = between(0.0f, 6.28f);
            const bool isDown = i % 2 == 0;
            // A ray down starts 5 m above the ground, one along it 0.8 m above. Both directions
            // have length one, so distances are in metres.
            rays_.push_back({{x, GroundHeight(x, z) + (isDown ? 5.0f : 0.8f), z},
                             isDown ? Vector3{0, -1, 0} : Vector3{std::cos(angle), 0.0f, std::sin(angle)}});
        }
    }

    void CastOurs()
    {
        RayQuery query;
        query.maxDistance = kLength;
        query.surfaces = surfaces_;
        query.nearest = true;
        ours_ = {};
        for (const Segment& ray : rays_)
        {
            RayHit hit;
            if (ground_.CastRay(query, ray.origin, ray.direction, &hit, CollideRays))
                ours_.Add(hit.distance);
        }
    }

    void CastBullet()
    {
        bullet_ = {};
        const btTransform place = btTransform::getIdentity();
        for (const Segment& ray : rays_)
        {
            const btVector3 from(ray.origin.x, ray.origin.y, ray.origin.z);
            const btVector3 way(ray.direction.x, ray.direction.y, ray.direction.z);
            btCollisionWorld::ClosestRayResultCallback hit(from, from + way * kLength);
            // Ignores triangles seen from behind.
            hit.m_flags = btTriangleRaycastCallback::kF_FilterBackfaces;
            // Tests this one object directly, without a world or a broad phase.
            btCollisionWorld::rayTestSingle(btTransform(place.getBasis(), from),
                                            btTransform(place.getBasis(), hit.m_rayToWorld),
                                            &bulletGround_.object, bulletGround_.shape.get(), place, hit);
            if (hit.hasHit())
                bullet_.Add(hit.m_closestHitFraction * kLength);
        }
    }

    std::string Summary() const { return "ours: " + ours_.Text() + "; yardstick: " + bullet_.Text(); }

private:
    static constexpr float kLength = 100.0f;

    // Number and total distance of the hits, from which both sides can be seen to find the same
    // ground.
    struct Hits
    {
        int count = 0;
        double distance = 0.0;

        void Add(float hit)
        {
            ++count;
            distance += hit;
        }
        std::string Text() const
        {
            return std::to_string(count) + " hits, " + std::to_string(distance / count) + " m away";
        }
    };

    std::vector<Segment> rays_;
    CollisionMesh ground_;
    PhysicsSurface surfaces_[kSurfaceCount];
    BulletGround bulletGround_;
    Hits ours_, bullet_;
};

BenchRow RaysRow()
{
    auto duel = std::make_shared<std::shared_ptr<RayDuel>>();
    BenchRow row{"physics-rays", [=]
                 {
                     *duel = std::make_shared<RayDuel>();
                     return BenchRow::Sides{[=] { (*duel)->CastOurs(); }, [=] { (*duel)->CastBullet(); }};
                 }};
    row.remarks = [=] { return (*duel)->Summary(); };
    return row;
}

const BenchRegistration rays(RaysRow());
} // namespace
