/*
 * Simulates eight circling cars with our vehicle code and with Bullet's raycast vehicles. OurCars
 * loads the track and places its cars; BulletCars copies the triangles and the starting places
 * from it, so it has to be built second and before ours have driven. In each step the controls are
 * set first and then the world advances. Both sides keep their state between rounds: the cars
 * start in the air during the untimed first round, and later rounds go on from where the last one
 * ended.
 */
#include "core/file.h"
#include "physics/bullet_scene.h"
#include "support/mounted_archive.h"
#include "support/row.h"
#include "support/test_drive.h"

#include <BulletDynamics/Vehicle/btRaycastVehicle.h>

#include <deque>
#include <memory>

// Eight cars that drive in circles on Pine Hollow, a second at a time, compared with eight of the yardstick's
// vehicles on the same triangles.

namespace
{
constexpr int kCars = 8, kSteps = 100;
constexpr float kSpacing = 10.0f, kSpeed = 6.0f; // m, m/s

// Above the track, whatever its height.
Vector3 PlaceOf(int car)
{
    // Car 0 stands at x = -100 and car 7 at x = -30, all at the same height and z.
    return {-100.0f + kSpacing * static_cast<float>(car), 12.0f, -131.0f};
}

// The mesh returns triangles by position: each one belongs to the tile of its first corner.
CollisionMeshSource TrianglesOf(const Track& track)
{
    // From -256 to 256 in steps of 16 makes 32 by 32 tiles. Triangles whose first corner lies
    // outside this square are left out.
    constexpr float kTile = 16.0f, kReach = 256.0f, kHeight = 50.0f;
    // Used again for each tile, and its size limits how many triangles one query can return.
    std::vector<MeshTriangle> found(4096);
    CollisionMeshSource source;
    for (float x = -kReach; x < kReach; x += kTile)
        for (float z = -kReach; z < kReach; z += kTile)
        {
            const Box tile{{x + kTile / 2, 0, z + kTile / 2}, {kTile / 2, kHeight, kTile / 2}};
            const int count = track.collisionMesh.CollectTrianglesInBox(tile, track.physicsSurfaces.data(),
                                                                        found, CollideBodies);
            // Only the first `count` entries are from this tile; the rest may be left over from
            // earlier ones.
            for (const MeshTriangle& triangle : std::span(found).first(static_cast<size_t>(count)))
            {
                const Vector3& corner = triangle.corner[0];
                // A triangle across a border is found in both tiles but kept in one. The lower
                // edge belongs to the tile and the upper doesn't: a corner at x = 16 counts for
                // the tile from 16 to 32, not for the one from 0 to 16.
                if (corner.x < x || corner.x >= x + kTile || corner.z < z || corner.z >= z + kTile)
                    continue;
                // Corners aren't shared between triangles, so the third triangle gets the indices
                // 6, 7 and 8.
                const auto first = static_cast<uint32_t>(source.vertices.size());
                for (const Vector3& place : triangle.corner)
                    source.vertices.push_back({place, {}});
                source.triangles.push_back({{first, first + 1, first + 2}});
            }
        }
    return source;
}

// Also mounts the archive. OurCars calls this for its first member, so the archive is there before
// the database and the drivers are created.
Bytes PineHollow()
{
    KCORE::File::UseKFS(DataSetPath().c_str());
    return KCORE::File::ReadAll("data/Tracks/Forest/Forest1/A/geometry/track_cdb2.gen");
}

class OurCars
{
public:
    OurCars() : ground(PineHollow())
    {
        for (int i = 0; i < kCars; ++i)
        {
            // Starts again with the first kind of car when there are fewer than eight kinds.
            drivers_.push_back(std::make_unique<TestDriver>(ground, TestCar(i % TEST_CARS)));
            drivers_.back()->car->Reset(PlaceOf(i), Matrix4{});
        }
    }

    void Drive()
    {
        for (int step = 0; step < kSteps; ++step)
            Step();
    }

    Vector3 Place(int car) const { return drivers_[car]->car->body.Position(); }

    // Declared before the drivers, which are built with it, so it is created before them and
    // destroyed after them.
    TestGround ground;

private:
    // Finishes one stage for all the cars before the next stage begins.
    void ForAll(void (Car::*stage)())
    {
        for (const auto& driver : drivers_)
            (*driver->car.*stage)();
    }

    // The cars share one world, so the forces of all of them must be applied before it steps. The
    // stages after that work with the result of the step.
    void Step()
    {
        for (const auto& driver : drivers_)
        {
            Car& car = *driver->car;
            car.BeginFrame(0, 10);
            car.steering = 0.9f;
            // Holds the speed near 6 m/s: half throttle at 5.9, a tenth at 6.1.
            car.throttle = driver->SpeedAhead() < kSpeed ? 0.5f : 0.1f;
            // Asks for first gear only in neutral, so a gear that is already engaged is left
            // alone.
            if (car.drivetrain.gearbox.currentGear == GEAR_NEUTRAL)
                car.drivetrain.gearbox.RequestGear(1);
        }
        ForAll(&Car::PreStep);
        ForAll(&Car::ApplyChassisForces);
        ground.world.Step();
        ForAll(&Car::IntegrateStep);
        ForAll(&Car::UpdateMotion);
        ForAll(&Car::AdvanceStepTime);
        ForAll(&Car::EmitStepEffects);
        ForAll(&Car::UpdateParts);
    }

    // Never used by name; it only has to exist before the drivers are built and until they are
    // gone.
    const TestDatabase database_;
    std::vector<std::unique_ptr<TestDriver>> drivers_;
};

class BulletCars
{
public:
    explicit BulletCars(const OurCars& ours) : ground_(TrianglesOf(ours.ground.track))
    {
        world_.setGravity({0, -9.81f, 0});
        // The ground is in the static group and collides with everything except that group, whose
        // bit the ^ clears.
        world_.addCollisionObject(&ground_.object, btBroadphaseProxy::StaticFilter,
                                  btBroadphaseProxy::AllFilter ^ btBroadphaseProxy::StaticFilter);
        for (int i = 0; i < kCars; ++i)
            cars_.emplace_back(world_, ours.Place(i));
    }
    // The world keeps plain pointers to the vehicles and bodies. `cars_` is declared after
    // `world_` and so destroyed before it, which is why they have to be taken out here.
    ~BulletCars()
    {
        for (Vehicle& car : cars_)
        {
            world_.removeAction(&car.vehicle);
            world_.removeRigidBody(&car.body);
        }
        world_.removeCollisionObject(&ground_.object);
    }

    void Drive()
    {
        for (int step = 0; step < kSteps; ++step)
        {
            for (Vehicle& car : cars_)
                car.Steer();
            // With 0 as the maximum of substeps, Bullet makes one step of exactly the given time,
            // so 100 calls are one second.
            world_.stepSimulation(0.01f, 0);
        }
    }

private:
    struct Vehicle
    {
        // The members are built in the order of their declaration: the body needs the shape, and
        // the vehicle needs the body and the ray caster.
        Vehicle(btDynamicsWorld& world, const Vector3& place)
            : shape({0.85f, 0.35f, 2.0f}), body(Info(shape, place)), rays(&world), vehicle({}, &body, &rays)
        {
            // Otherwise Bullet could put a slow car to sleep, and it would no longer cost what a
            // driving one does.
            body.setActivationState(DISABLE_DEACTIVATION);
            // Right, up and forward are the axes x, y and z.
            vehicle.setCoordinateSystem(0, 1, 2);
            btRaycastVehicle::btVehicleTuning tuning;
            // The front wheels come first and get the indices 0 and 1, the rear ones 2 and 3.
            // Steer relies on this order.
            for (const auto& [x, z] :
                 {std::pair{-0.72f, 1.25f}, {0.72f, 1.25f}, {0.72f, -1.25f}, {-0.72f, -1.25f}})
            {
                // At its rest length of 0.2 the suspension puts the bottom of the wheel 0.1 + 0.2
                // + 0.31 = 0.61 below the centre of the body, clear of the box, which ends at
                // 0.35.
                btWheelInfo& wheel =
                    vehicle.addWheel({x, -0.1f, z}, {0, -1, 0}, {-1, 0, 0}, 0.2f, 0.31f, tuning, z > 0);
                wheel.m_suspensionStiffness = 40;
                wheel.m_wheelsDampingCompression = 4;
                wheel.m_wheelsDampingRelaxation = 5;
                wheel.m_frictionSlip = 2;
                wheel.m_rollInfluence = 0.1f;
            }
            world.addRigidBody(&body);
            world.addAction(&vehicle);
        }

        // Static, because it runs before the body exists; the shape is already built by then.
        // Without a motion state, the start has to be given as a transform.
        static btRigidBody::btRigidBodyConstructionInfo Info(btBoxShape& shape, const Vector3& place)
        {
            constexpr float kMass = 1340.0f;
            btVector3 inertia;
            shape.calculateLocalInertia(kMass, inertia);
            btRigidBody::btRigidBodyConstructionInfo info(kMass, nullptr, &shape, inertia);
            info.m_startWorldTransform =
                btTransform(btQuaternion::getIdentity(), {place.x, place.y, place.z});
            return info;
        }

        void Steer()
        {
            // Two driven wheels with 1,500 N each push 1,340 kg with about 2.2 m/s². From 6 m/s on
            // the car rolls freely. The length includes the speed of falling.
            const float force = body.getLinearVelocity().length() < kSpeed ? 1500.0f : 0.0f;
            vehicle.setSteeringValue(0.5f, 0);
            vehicle.setSteeringValue(0.5f, 1);
            vehicle.applyEngineForce(force, 2);
            vehicle.applyEngineForce(force, 3);
        }

        btBoxShape shape;
        btRigidBody body;
        btDefaultVehicleRaycaster rays;
        btRaycastVehicle vehicle;
    };

    // The world gets pointers to these four, so they have to be declared before it.
    btDefaultCollisionConfiguration configuration_;
    btCollisionDispatcher dispatcher_{&configuration_};
    btDbvtBroadphase broadphase_;
    btSequentialImpulseConstraintSolver solver_;
    btDiscreteDynamicsWorld world_{&dispatcher_, &broadphase_, &solver_, &configuration_};
    BulletGround ground_;
    // A deque, because the world and the vehicles hold addresses that must not change when a car
    // is added.
    std::deque<Vehicle> cars_;
};

const BenchRegistration cars({"cars", []
                              {
                                  auto ours = std::make_shared<OurCars>();
                                  auto theirs = std::make_shared<BulletCars>(*ours);
                                  return BenchRow::Sides{[=] { ours->Drive(); }, [=] { theirs->Drive(); }};
                              }});
} // namespace
