#pragma once

#include "app/car_state.h"
#include "physics/rigid_body.h"
#include "render/scene_node.h"
#include "vehicle/drivetrain_node.h"
#include "vehicle/tire.h"
#include "world/ground_light.h"

class Car;
class PhysicsWorld;

// A wheel with its tyre. On the car, it steers and travels, and the tyre's forces push the car's body.
// Knocked off, it is a separate body until the car is repaired.
class Wheel : public SceneNode, public DrivetrainNode
{
public:
    // `index` counts front left, front right, rear right, rear left.
    Wheel(Car& car, int index);
    ~Wheel() override;

    void Setup(const AxleTires& axle);
    void Reset() override; // at rest and in the air; does not reattach it

    // Each step: first the tyre pushes the car; after the car has moved, the wheel turns.
    void UpdateTireForces(float stepSeconds);
    void Integrate(float stepSeconds) override;

    // The visible tyre. Its rotation is updated once a frame.
    void SetTireModel(SceneNode* model);
    void UpdateTireModelRotation();

    void Detach(); // from the car
    void Attach();
    // A loose wheel enters and leaves the physics along with its car.
    void AddToWorld();
    void RemoveFromWorld();

    bool IsFront() const { return index < 2; }
    Vector3 Centre() const { return local.Translation(); } // in the car's frame
    WheelContact GetContact() const;

    const int index;

    bool detached = false;
    float alignment = 1.0f; // 1 is straight; crashes bend it towards 0
    Vector3 mountPoint;     // of its centre at full compression, in the car's frame

    float radius = 0.3f; // m
    float width = 0.2f;
    float mass = 20.0f;       // kg
    float brakeTorque = 0.0f; // N m

    // Set by the suspension.
    WheelContact contact;
    Vector3 groundNormal{0, 1, 0};              // of the triangle below it
    const TireDynamics* tireDynamics = nullptr; // for the ground there

    Tire tire;
    float spinAngle = 0.0f; // rad

    RigidBody body; // while off the car
    SceneNode* tireModel = nullptr;

private:
    struct Footing;

    Footing FindFooting() const;
    float BoostGrip(const Footing& footing, float stepSeconds);
    void SetTorques(float gripForce, float rollingForce);
    void IntegrateFreely(float stepSeconds);

    static void ApplyGravity(float stepLength, void* wheel);
    static void OnBodyMoved(float stepLength, void* wheel);

    Car& car_;
    BodyShape shape_;
    GroundLightRecord groundLight_; // light at its position
    PhysicsWorld* world_ = nullptr; // while the body is in it
};
