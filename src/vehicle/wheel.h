#pragma once

#include "app/car_state.h"
#include "physics/rigid_body.h"
#include "render/scene_node.h"
#include "vehicle/drivetrain_node.h"
#include "vehicle/tire.h"
#include "world/ground_light.h"

class Car;
class PhysicsWorld;

// A wheel with its tyre. On the car it is a place that steers and travels, where the tyre's
// forces push the car's body; knocked off, it is a body of its own until the car is repaired.
class Wheel : public SceneNode, public DrivetrainNode
{
public:
    // Counted front left, front right, rear right, rear left.
    Wheel(Car& car, int index);
    ~Wheel() override;

    void Setup(const AxleTires& axle);
    void Reset() override; // at rest and in the air; one that came off stays off

    // In each step: the tyre pushes the car, and once that has moved, the wheel turns.
    void UpdateTireForces(float stepSeconds);
    void Integrate(float stepSeconds) override;

    // What is seen of it; the model's rotation once a picture.
    void SetTireModel(SceneNode* model);
    void UpdateTireModelRotation();

    void Detach(); // it comes off
    void Attach();
    // A loose wheel leaves the physics with its car, and comes back with it.
    void AddToWorld();
    void RemoveFromWorld();

    bool IsFront() const { return index < 2; }
    Vector3 Centre() const { return local.Translation(); } // in the car's frame
    WheelContact GetContact() const;

    const int index;

    bool detached = false;
    float alignment = 1.0f; // 1 is straight; crashes bend it down to 0
    Vector3 mountPoint;     // of its centre in the car's frame, with the spring fully up

    float radius = 0.3f; // m
    float width = 0.2f;
    float mass = 20.0f;       // kg
    float brakeTorque = 0.0f; // N m

    // Written by the suspension
    WheelContact contact;
    Vector3 groundNormal{0, 1, 0};              // of the triangle that it stands on
    const TireDynamics* tireDynamics = nullptr; // of the ground there

    Tire tire;
    float spinAngle = 0.0f; // rad

    RigidBody body; // while it is off the car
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
    GroundLightRecord groundLight_; // where it lies
    PhysicsWorld* world_ = nullptr; // while the body is in it
};
