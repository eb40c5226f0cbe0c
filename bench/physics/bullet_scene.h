/*
 * Declares the Bullet side of the physics comparison. A BulletGround is built from the source mesh
 * once and must outlive each BulletScene that borrows it.
 */
#pragma once

#include "physics/plan.h"

#include <btBulletDynamicsCommon.h>

#include <memory>
#include <vector>

// The yardstick's ground, shared by its scenes.
struct BulletGround
{
    explicit BulletGround(const CollisionMeshSource& source);

    // The order matters: the shape points to the triangles and the object to the shape, so they
    // are destroyed in reverse.
    btTriangleMesh triangles;
    std::unique_ptr<btBvhTriangleMeshShape> shape;
    btCollisionObject object;
};

// The yardstick: the same bodies, joints, ground, forces and sleep thresholds.
class BulletScene
{
public:
    BulletScene(const PlannedScene& plan, BulletGround& ground, int solverIterations);
    ~BulletScene();

    void Run(int steps, SceneRun& run);

private:
    btDefaultCollisionConfiguration configuration_;
    btCollisionDispatcher dispatcher_{&configuration_};
    btDbvtBroadphase broadphase_;
    btSequentialImpulseConstraintSolver solver_;
    // Holds pointers to the four parts above, so it has to come after them.
    btDiscreteDynamicsWorld world_{&dispatcher_, &broadphase_, &solver_, &configuration_};
    std::vector<std::unique_ptr<btBoxShape>> shapes_;
    std::vector<std::unique_ptr<btRigidBody>> bodies_;
    std::vector<float> pushes_;
    std::vector<std::unique_ptr<btTypedConstraint>> joints_;
};
