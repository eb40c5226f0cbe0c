#include "core/file.h"
#include "core/property_db.h"
#include "physics/collision_mesh.h"
#include "physics/physics_world.h"
#include "support/row.h"
#include "world/dynamic_object_set.h"
#include "world/track_geometry.h"
#include "world/track_scene.h"
#include "writers/collision_mesh_writer.h"
#include "writers/database_source.h"

#include <memory>

namespace
{
// Drums in rows on a yard, of which ten are pushed around.
class Yard
{
public:
    Yard()
    {
        constexpr int kSide = 20, kMoving = 10;
        CollisionMeshSource ground;
        for (int x = 0; x <= kSide; ++x)
            for (int z = 0; z <= kSide; ++z)
                ground.vertices.push_back({{static_cast<float>(x) * 4, 0, static_cast<float>(z) * 4}, {}});
        for (uint32_t x = 0; x < kSide; ++x)
            for (uint32_t z = 0; z < kSide; ++z)
            {
                const uint32_t a = x * (kSide + 1) + z, b = a + kSide + 1;
                ground.triangles.push_back({{a, a + 1, b}});
                ground.triangles.push_back({{b, a + 1, b + 1}});
            }
        mesh_.Read(WriteCollisionMesh(ground), "yard");
        for (PhysicsSurface& surface : surfaces_)
            surface = {.friction = 0.7f,
                       .bodyFriction = 0.6f,
                       .stiffness = 0.3f,
                       .collisionMask = 7,
                       .collisionSound = 1};
        world_.collisionMesh = &mesh_;
        world_.surfaces = surfaces_;

        const Vector3 half{0.3f, 0.45f, 0.3f};
        model_.bounds = {-half, half, {}, Length(half)};
        DynamicObjectDef& definition = geometry_.definitions.emplace_back();
        definition.stateCount = 1;
        definition.intact.lods = {{{&model_, 0}}, 1};
        definition.intact.shape.box.half = half;
        for (int i = 0; i < 300 + kMoving; ++i)
        {
            DynamicObjectPlacement& placement = geometry_.placements.emplace_back();
            placement.kind = "Drum";
            placement.definition = &definition;
            placement.matrix.SetTranslation(
                {3 + static_cast<float>(i % 18) * 4, half.y, 3 + static_cast<float>(i / 18) * 4});
        }
        props_ = std::make_unique<DynamicObjectSet>(geometry_, "data/global/dynamics/dynamic_objects.ked");
        props_->AddToWorld(world_, scene_);
        props_->Reset();
        for (int i = 0; i < kMoving; ++i)
            moving_.push_back(&props_->Objects()[i * 31]->body);
    }

    void Step(bool withProps)
    {
        // There and back again, before they reach a neighbour.
        const float speed = ++steps_ / 50 % 2 == 0 ? 2.0f : -2.0f;
        for (RigidBody* body : moving_)
        {
            world_.EnableBody(*body);
            body->linearVelocity.x = speed;
        }
        world_.Step();
        if (withProps)
            props_->UpdateFrame();
    }

private:
    PhysicsWorld world_;
    PhysicsSurface surfaces_[kSurfaceCount];
    CollisionMesh mesh_;
    Mesh model_;
    TrackGeometry geometry_;
    TrackScene scene_;
    std::unique_ptr<DynamicObjectSet> props_;
    std::vector<RigidBody*> moving_;
    int steps_ = 0;
};

struct Yards
{
    Yards()
    {
        DatabaseSource tables;
        tables.Read("bench", "Data.Effect { Emitter {} Flare {} }");
        PropertyDb::LoadBinaryDatabase(WritePropertyDb(tables.Finish()), "bench");
        KCORE::File::UseKFS(DATA_SET);
        ours = std::make_unique<Yard>();
        bare = std::make_unique<Yard>();
        KCORE::File::UseKFS(nullptr);
    }
    ~Yards() { PropertyDb::Shutdown(); }

    std::unique_ptr<Yard> ours, bare;
};

const BenchRegistration props(
    {"props-300", []
     {
         auto yards = std::make_shared<Yards>();
         return BenchRow::Sides{[yards] { yards->ours->Step(true); }, [yards] { yards->bare->Step(false); }};
     }});
} // namespace
