/*
 * Declares the counterpart of BulletScene: it takes the same plan, has the same Run and adds a
 * check of the final state.
 */
#pragma once

#include "physics/collision_mesh.h"
#include "physics/physics_world.h"
#include "physics/plan.h"

#include <memory>
#include <vector>

class OurScene
{
public:
    OurScene(const PlannedScene& plan, const CollisionMesh& ground);
    ~OurScene();

    void Run(int steps, SceneRun& run);
    std::string Check() const;

private:
    struct Item
    {
        RigidBody body;
        BodyShape shape;
        float push;
    };

    /* Handed to the world, so they must live as long as it does. */
    PhysicsSurface surfaces_[kSurfaceCount];
    PhysicsWorld world_;
    std::vector<std::unique_ptr<Item>> items_;
    std::vector<std::unique_ptr<Joint>> joints_;
};
