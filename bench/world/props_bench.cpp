#include "core/file.h"
#include "core/property_db.h"
#include "physics/collision_mesh.h"
#include "physics/physics_world.h"
#include "support/ground.h"
#include "support/mounted_archive.h"
#include "support/row.h"
#include "support/yard_surface.h"
#include "world/dynamic_object_set.h"
#include "world/track_geometry.h"
#include "world/track_scene.h"
#include "writers/database_source.h"

#include <algorithm>
#include <memory>

namespace
{
// Drums in rows on a yard, ten of which are pushed around.
class Yard
{
public:
    Yard()
    {
        constexpr int kMoving = 10;
        constexpr float kFirst = -37.0f;
        mesh_.Read(WriteCollisionMesh(GroundOfSquares(20, 4.0f)), "yard");
        std::ranges::fill(surfaces_, kYardSurface);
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
                {kFirst + static_cast<float>(i % 18) * 4, half.y, kFirst + static_cast<float>(i / 18) * 4});
        }
        props_ = std::make_unique<DynamicObjectSet>(geometry_, "data/global/dynamics/dynamic_objects.ked");
        props_->AddToWorld(world_, scene_);
        props_->Reset();
        for (int i = 0; i < kMoving; ++i)
            moving_.push_back(&props_->Objects()[i * 31]->body);
    }

    void Step(bool withProps)
    {
        // Back and forth, before they reach a neighbour.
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
        KCORE::File::UseKFS(DataSetPath().c_str());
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
