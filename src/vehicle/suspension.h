#pragma once

#include "physics/box.h"
#include "physics/collision_queries.h"
#include "vehicle/car_params.h"

#include <array>
#include <span>

class Car;
class Wheel;

// The springs of one axle, tuned to the weight they carry.
struct AxleBlock
{
    AxleBlock() = default;
    AxleBlock(const AxleSuspension& suspension, float lift, float chassisMass);

    float SpringForce(float length) const; // N, including the bump stop
    float Damping(float compressionRate) const
    {
        return compressionRate >= 0.0f ? compressionDamping : extensionDamping;
    }
    // Camber at this spring length.
    float CamberOfTravel(float length) const;

    bool independent = false;
    float minLength = 0.0f, maxLength = 0.0f;                 // m from the mount down to the wheel's centre
    float restLength = 0.0f;                                  // unloaded
    float staticLength = 0.0f;                                // under the car's weight
    float springRate = 0.0f;                                  // N/m
    float compressionDamping = 0.0f, extensionDamping = 0.0f; // N s/m
    float rollbarRate = 0.0f;                                 // N/m between the two wheels
    float bumperStart = 0.0f, bumperRate = 0.0f, bumperRestitution = 0.0f;
    float camberAngle = 0.0f;                            // rad
    float camberUp = 0.0f, camberDown = 0.0f;            // rad per m of travel
    float camberChangeIn = 0.0f, camberChangeOut = 0.0f; // per radian of steering
};

// A wheel's spring.
struct SuspensionState
{
    float length = 0.0f;
    float compressionRate = 0.0f; // m/s; positive while the wheel moves up
    float bumperOvershoot = 0.0f; // m by which the ground would push it past its stop
};

// Carries the body on its wheels, finds the ground below them, and turns them with steering and travel.
class Suspension
{
public:
    explicit Suspension(Car& car) : car_(car) {}

    void Setup();

    // Each step: the springs push the body; fully compressed ones request contacts from the world; and after
    // the movement, the wheels follow the ground.
    void ApplyForces(float stepSeconds);
    void AddBumpStopContacts();
    void UpdateWheelContacts(float stepSeconds);
    void UpdateSteeringGeometry();

    // After a reset: lowers the car until a wheel is at its rest height, and puts all wheels on the ground.
    void DropBody();
    void PlaceWheels();

    // For replays: which wheels touch the ground at their current positions.
    void ProbeWheels();

    const AxleBlock& Axle(const Wheel& wheel) const;
    SuspensionState& State(int wheel) { return states_[wheel]; }
    const SuspensionState& State(int wheel) const { return states_[wheel]; }

private:
    using Triangles = std::span<const MeshTriangle>;

    float RollbarForce(int wheel) const; // pulls the axle's lower wheel up
    void BlendLoads(Wheel& first, Wheel& second) const;
    void StandOn(Wheel& wheel, const SphereHit& hit);
    void FollowGround(Wheel& wheel, float groundHeight, bool hasGround, float rollbar, float stepSeconds);
    // Distance from `start` down to the ground, up to `reach`. `start` is in the car's frame.
    bool ProbeGround(Triangles triangles, const Vector3& start, float reach, float& distance,
                     SphereHit& hit) const;
    Triangles CollectBelow(const Vector3& start, float reach);
    void TurnFrontWheel(Wheel& wheel) const;
    void TurnRearWheel(Wheel& wheel) const;

    static constexpr size_t kMaxTriangles = 64;

    Car& car_;
    AxleBlock frontAxle_, rearAxle_;
    std::array<SuspensionState, 4> states_;
    Box reach_; // around all wheels, in the car's frame
    std::array<MeshTriangle, kMaxTriangles> triangles_;
};
