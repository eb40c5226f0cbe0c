#pragma once

#include "physics/collision_mesh.h"
#include "physics/physics_world.h"
#include "support/ground.h"

#include <memory>
#include <string>
#include <vector>

// A box that applies its own weight, as every owner of a body does.
struct SceneBody
{
    RigidBody body;
    BodyShape shape;
    Vector3 push; // N, applied at every step

    SceneBody(const Vector3& half, float mass, const Vector3& position);
};

// A physics world with its bodies, joints and ground.
class PhysicsScene
{
public:
    PhysicsScene();
    ~PhysicsScene();

    // A simulated crate that collides with the ground and other bodies, and may sleep.
    SceneBody& Add(const Vector3& half, float mass, const Vector3& position);
    template <typename J> J& Join(RigidBody& body1, RigidBody* body2)
    {
        auto joint = std::make_unique<J>();
        joint->Attach(body1, body2);
        J& result = *joint;
        joints_.push_back(std::move(joint));
        return result;
    }

    void SetGround(const CollisionMeshSource& source);
    // Squares of two triangles each, `side` of them along x and z, centred on the origin.
    void SetGround(int side, float squareSize, const std::function<float(float x, float z)>& height);
    void SetGroundOf(const PhysicsScene& other);
    void SetFlatGround()
    {
        SetGround(8, 16.0f, [](float, float) { return 0.0f; });
    }

    void Run(float seconds);
    // Poses and velocities of all bodies, bit by bit.
    std::string State() const;
    bool IsFinite() const;

    // Draws ground, bodies, contacts and joints into pictures/<name>.tga.
    void Draw(const std::string& name, const Vector3& eye, const Vector3& target) const;

    const std::vector<std::unique_ptr<SceneBody>>& Bodies() const { return bodies_; }

    PhysicsWorld world;
    PhysicsSurface surfaces[kSurfaceCount];

private:
    struct Ground
    {
        CollisionMeshSource source;
        CollisionMesh mesh;
    };

    std::shared_ptr<const Ground> ground_;
    std::vector<std::unique_ptr<SceneBody>> bodies_;
    std::vector<std::unique_ptr<Joint>> joints_;
};
