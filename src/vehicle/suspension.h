#pragma once

#include "physics/box.h"
#include "physics/collision_queries.h"
#include "vehicle/car_params.h"

#include <array>
#include <span>

class Car;
class Wheel;

// The springs of one axle, for the weight that rests on them.
struct AxleBlock
{
    AxleBlock() = default;
    AxleBlock(const AxleSuspension& suspension, float lift, float chassisMass);

    float SpringForce(float length) const; // N, with the bump stop
    float Damping(float compressionRate) const
    {
        return compressionRate >= 0.0f ? compressionDamping : extensionDamping;
    }
    // How much the wheel leans in when the spring has this length.
    float CamberOfTravel(float length) const;

    bool independent = false;
    float minLength = 0.0f, maxLength = 0.0f;                 // m from the mount down to the wheel's centre
    float restLength = 0.0f;                                  // without a load
    float staticLength = 0.0f;                                // under the car's weight
    float springRate = 0.0f;                                  // N/m
    float compressionDamping = 0.0f, extensionDamping = 0.0f; // N s/m
    float rollbarRate = 0.0f;                                 // N/m between the axle's wheels
    float bumperStart = 0.0f, bumperRate = 0.0f, bumperRestitution = 0.0f;
    float camberAngle = 0.0f;                            // rad
    float camberUp = 0.0f, camberDown = 0.0f;            // rad/m of travel
    float camberChangeIn = 0.0f, camberChangeOut = 0.0f; // for each radian that it steers
};

// One wheel's spring.
struct SuspensionState
{
    float length = 0.0f;
    float compressionRate = 0.0f; // m/s, above 0 while the wheel comes up
    float bumperOvershoot = 0.0f; // m that the ground would push it beyond its stop
};

// Carries the body on its wheels, finds the ground under them, and turns them as they steer
// and travel.
class Suspension
{
public:
    explicit Suspension(Car& car) : car_(car) {}

    void Setup();

    // In each step: the springs push the body; the world asks for contacts where one is fully
    // compressed; and after the movement the wheels follow the ground.
    void ApplyForces(float stepSeconds);
    void AddBumpStopContacts();
    void UpdateWheelContacts(float stepSeconds);
    void UpdateSteeringGeometry();

    // For a car that is put somewhere: lowers it until a wheel is where it rests, and lets all
    // of them touch what is below.
    void DropBody();
    void PlaceWheels();

    // For a car that a recording moves: which wheels touch the ground where they are.
    void ProbeWheels();

    const AxleBlock& Axle(const Wheel& wheel) const;
    SuspensionState& State(int wheel) { return states_[wheel]; }
    const SuspensionState& State(int wheel) const { return states_[wheel]; }

private:
    using Triangles = std::span<const MeshTriangle>;

    float RollbarForce(int wheel) const; // pulls the lower wheel of an axle up
    void BlendLoads(Wheel& first, Wheel& second) const;
    void StandOn(Wheel& wheel, const SphereHit& hit);
    void FollowGround(Wheel& wheel, float groundHeight, bool hasGround, float rollbar, float stepSeconds);
    // How far below the start the ground lies, at most `reach`; the start is in the car's frame.
    bool ProbeGround(Triangles triangles, const Vector3& start, float reach, float& distance,
                     SphereHit& hit) const;
    Triangles CollectBelow(const Vector3& start, float reach);
    void TurnFrontWheel(Wheel& wheel) const;
    void TurnRearWheel(Wheel& wheel) const;

    static constexpr size_t kMaxTriangles = 64;

    Car& car_;
    AxleBlock frontAxle_, rearAxle_;
    std::array<SuspensionState, 4> states_;
    Box reach_; // of all wheels, in the car's frame
    std::array<MeshTriangle, kMaxTriangles> triangles_;
};
