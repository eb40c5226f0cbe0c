/*
 * Builds a planned scene in Bullet and times its steps. The ground is made once and lent to each
 * scene, which adds its own boxes and joints to a world of its own. Run pushes the bodies, steps
 * the world and records the time together with the awake bodies and contacts. The destructor
 * empties the world again, so that the ground can serve the next scene.
 */
#include "physics/bullet_scene.h"

#include <chrono>

namespace
{
btVector3 ToBullet(const Vector3& v)
{
    return {v.x, v.y, v.z};
}
} // namespace

BulletGround::BulletGround(const CollisionMeshSource& source)
{
    for (const CollisionMeshSource::Triangle& triangle : source.triangles)
        triangles.addTriangle(ToBullet(source.vertices[triangle.corner[0]].position),
                              ToBullet(source.vertices[triangle.corner[1]].position),
                              ToBullet(source.vertices[triangle.corner[2]].position));
    // The shape refers to the triangles without copying them, so they must stay in place as long
    // as it lives. The second argument asks for compressed bounds in the tree.
    shape = std::make_unique<btBvhTriangleMeshShape>(&triangles, true);
    object.setCollisionShape(shape.get());
    object.setFriction(0.7f);
    object.setActivationState(ISLAND_SLEEPING); // otherwise everything resting on it is tested forever
}

BulletScene::BulletScene(const PlannedScene& plan, BulletGround& ground, int solverIterations)
{
    // A global of the library, so it holds for every world in the process. At 0.01 s a step, a
    // body must be slow for about 13 steps before it may sleep.
    gDeactivationTime = 0.13f;
    world_.setGravity({0.0f, -9.81f, 0.0f});
    world_.getSolverInfo().m_numIterations = solverIterations;
    // The ground meets everything except other static objects.
    world_.addCollisionObject(&ground.object, btBroadphaseProxy::StaticFilter,
                              btBroadphaseProxy::AllFilter ^ btBroadphaseProxy::StaticFilter);

    for (const PlannedBody& planned : plan.bodies)
    {
        shapes_.push_back(std::make_unique<btBoxShape>(ToBullet(planned.half)));
        btVector3 inertia;
        shapes_.back()->calculateLocalInertia(planned.mass, inertia);
        btRigidBody::btRigidBodyConstructionInfo info(planned.mass, nullptr, shapes_.back().get(), inertia);
        info.m_startWorldTransform = btTransform(btQuaternion::getIdentity(), ToBullet(planned.position));
        info.m_friction = 0.7f;
        info.m_linearDamping = 0.01f;
        info.m_angularDamping = 0.05f;
        info.m_linearSleepingThreshold = 0.15f;
        info.m_angularSleepingThreshold = 1.2f;
        bodies_.push_back(std::make_unique<btRigidBody>(info));
        btRigidBody& body = *bodies_.back();
        body.setLinearVelocity(ToBullet(planned.velocity));
        // The test for a car comes first, so a car stays awake even if it is planned to rest.
        if (planned.isCar)
            body.setActivationState(DISABLE_DEACTIVATION);
        else if (planned.rests)
            body.setActivationState(ISLAND_SLEEPING);
        world_.addRigidBody(&body);
        // Kept in step with bodies_: the same index means the same body.
        pushes_.push_back(planned.push);
    }

    for (const PlannedJoint& planned : plan.joints)
    {
        btRigidBody &body1 = *bodies_[planned.body1], &body2 = *bodies_[planned.body2];
        // Bodies start without rotation, so subtracting the origin is enough to get local
        // coordinates. A neck anchor at 1.52 m is 0.18 m above a chest at 1.34 m.
        const btVector3 anchor1 = ToBullet(planned.anchor) - body1.getWorldTransform().getOrigin();
        const btVector3 anchor2 = ToBullet(planned.anchor) - body2.getWorldTransform().getOrigin();
        if (planned.isHinge)
        {
            const btVector3 axis = ToBullet(planned.axis);
            auto hinge = std::make_unique<btHingeConstraint>(body1, body2, anchor1, anchor2, axis, axis);
            hinge->setLimit(-planned.limit, planned.limit);
            joints_.push_back(std::move(hinge));
        }
        else
        {
            // A quarter turn about z, which points the frame's x axis, the one the joint twists
            // about, along the world's y.
            btTransform frame(btQuaternion({0.0f, 0.0f, 1.0f}, SIMD_HALF_PI)); // its axis is x
            btTransform frame1 = frame, frame2 = frame;
            frame1.setOrigin(anchor1);
            frame2.setOrigin(anchor2);
            auto ball = std::make_unique<btConeTwistConstraint>(body1, body2, frame1, frame2);
            ball->setLimit(planned.limit, planned.limit, planned.limit);
            joints_.push_back(std::move(ball));
        }
        // The last argument stops the two joined bodies from colliding with each other.
        world_.addConstraint(joints_.back().get(), true);
    }
}

BulletScene::~BulletScene()
{
    // The world is declared before the joints, bodies and shapes and so is destroyed after them.
    // It must let go of them here, joints first, or it would be left with dangling pointers.
    for (const auto& joint : joints_)
        world_.removeConstraint(joint.get());
    for (const auto& body : bodies_)
        world_.removeRigidBody(body.get());
    // What remains is the ground, which belongs to the caller.
    while (world_.getNumCollisionObjects() > 0)
        world_.removeCollisionObject(world_.getCollisionObjectArray()[0]);
}

void BulletScene::Run(int steps, SceneRun& run)
{
    for (int i = 0; i < steps; ++i)
    {
        const auto start = std::chrono::steady_clock::now();
        for (size_t k = 0; k < bodies_.size(); ++k)
            if (pushes_[k] != 0.0f)
            {
                const btVector3& place = bodies_[k]->getWorldTransform().getOrigin();
                // The world clears the forces after a step, so the push is applied anew each time.
                bodies_[k]->applyCentralForce(
                    ToBullet(PushAt({place.x(), place.y(), place.z()}, pushes_[k])));
            }
        // With zero substeps the world makes a single step of exactly this length, without
        // interpolation.
        world_.stepSimulation(0.01f, 0);
        const std::chrono::duration<float, std::micro> time = std::chrono::steady_clock::now() - start;

        // Counted after the clock has been read, so the counting is not part of the time.
        int awake = 0, contacts = 0;
        for (const auto& body : bodies_)
            awake += body->isActive();
        for (int k = 0; k < dispatcher_.getNumManifolds(); ++k)
            contacts += dispatcher_.getManifoldByIndexInternal(k)->getNumContacts();
        run.Add({time.count(), awake, contacts});
    }
}
