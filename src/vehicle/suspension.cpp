#include "vehicle/suspension.h"

#include "core/trigonometry.h"
#include "core/units.h"
#include "physics/physics_world.h"
#include "vehicle/car.h"
#include "world/track.h"

#include <algorithm>
#include <cmath>

namespace
{
constexpr float kProbeRadius = 0.05f; // m, of the sphere that probes for the ground

// Wheels are numbered around the car, so the axles are 0 and 1, 2 and 3.
int OtherOfAxle(int wheel)
{
    return wheel ^ 1;
}
} // namespace

AxleBlock::AxleBlock(const AxleSuspension& suspension, float lift, float chassisMass)
{
    const float share = chassisMass / 4;
    springRate = share * kGravity / suspension.defaultCompression;
    // Critical damping: the wheel returns without oscillating.
    const float critical = 2.0f * std::sqrt(share * springRate);

    independent = suspension.independent;
    minLength = lift + suspension.minLength;
    maxLength = lift + suspension.maxLength;
    restLength = lift + suspension.restLength;
    staticLength = restLength - suspension.defaultCompression;
    compressionDamping = critical * suspension.bumpDamp;
    extensionDamping = critical * suspension.reboundDamp;
    rollbarRate = springRate * suspension.rollbarStiffness;
    bumperStart = minLength + suspension.bumperLength;
    bumperRate = suspension.bumperConst;
    bumperRestitution = suspension.bumperRestitution;
    camberAngle = suspension.camberAngle * kDegree;
    camberUp = suspension.camberChangeUp * kDegree;
    camberDown = suspension.camberChangeDown * kDegree;
    camberChangeIn = suspension.camberChangeIn;
    camberChangeOut = suspension.camberChangeOut;
}

float AxleBlock::SpringForce(float length) const
{
    return (restLength - length) * springRate + std::max(bumperStart - length, 0.0f) * bumperRate;
}

float AxleBlock::CamberOfTravel(float length) const
{
    const float travel = staticLength - length;
    return travel * (travel >= 0.0f ? camberUp : -camberDown);
}

void Suspension::Setup()
{
    const CarParams& params = car_.params;
    frontAxle_ = AxleBlock(params.frontSuspension, params.tires.front.suspensionLift, params.mass);
    rearAxle_ = AxleBlock(params.rearSuspension, params.tires.rear.suspensionLift, params.mass);

    // The box always includes the centre of mass.
    Vector3 low, high;
    for (Wheel& wheel : car_.wheels)
    {
        wheel.local.SetTranslation(wheel.mountPoint - Vector3{0, states_[wheel.index].length, 0});
        const Vector3& mount = wheel.mountPoint;
        const Vector3 below{0, Axle(wheel).maxLength + wheel.radius, 0};
        const Vector3 margin{kProbeRadius, kProbeRadius, kProbeRadius};
        for (int axis = 0; axis < 3; ++axis)
        {
            low[axis] = std::min(low[axis], (mount - margin - below)[axis]);
            high[axis] = std::max(high[axis], (mount + margin)[axis]);
        }
    }
    reach_ = {(low + high) * 0.5f, (high - low) * 0.5f};
}

const AxleBlock& Suspension::Axle(const Wheel& wheel) const
{
    return wheel.IsFront() ? frontAxle_ : rearAxle_;
}

float Suspension::RollbarForce(int wheel) const
{
    return (states_[wheel].length - states_[OtherOfAxle(wheel)].length) *
           Axle(car_.wheels[wheel]).rollbarRate;
}

void Suspension::ApplyForces(float stepSeconds)
{
    const Vector3 up = car_.body.pose.Row(1);
    for (Wheel& wheel : car_.wheels)
    {
        wheel.contact.load = 0.0f;
        if (!wheel.contact.inContact)
            continue;
        const AxleBlock& axle = Axle(wheel);
        const SuspensionState& state = states_[wheel.index];
        const float length = std::max(state.length - state.compressionRate * stepSeconds * 0.5f, 0.0f);
        // At most, a damper can stop the wheel within this step.
        const float damping =
            state.compressionRate * std::min(axle.Damping(state.compressionRate), wheel.mass / stepSeconds);
        const float force = axle.SpringForce(length) + damping - RollbarForce(wheel.index);
        wheel.contact.load = std::max(force, 0.0f);
        const Vector3 centre = wheel.Centre();
        car_.AddForceAt(up * wheel.contact.load, TransformPoint({centre.x, 0, centre.z}, car_.body.pose));
    }
    BlendLoads(car_.wheels[0], car_.wheels[1]);
    BlendLoads(car_.wheels[2], car_.wheels[3]);
}

// Tyres lose grip with load. The more evenly an axle's tyres share it, the more remains in corners.
void Suspension::BlendLoads(Wheel& first, Wheel& second) const
{
    if (!first.contact.inContact || !second.contact.inContact)
        return;
    const float balance = car_.params.body.suspensionBalance;
    const float mean = 0.5f * (first.contact.load + second.contact.load);
    for (Wheel* wheel : {&first, &second})
        wheel->contact.load += balance * (mean - wheel->contact.load);
}

void Suspension::AddBumpStopContacts()
{
    constexpr float kTouching = 0.001f; // m
    for (const Wheel& wheel : car_.wheels)
    {
        const SuspensionState& state = states_[wheel.index];
        const AxleBlock& axle = Axle(wheel);
        if (!wheel.contact.inContact || state.length >= axle.minLength + kTouching)
            continue;
        const float stiffness = car_.track->surfaces[wheel.contact.surface].stiffness;
        car_.world->AddProbeContact(wheel.contact.contactPoint, wheel.groundNormal, car_.body,
                                    state.bumperOvershoot,
                                    stiffness * axle.bumperRestitution * car_.body.restitution);
    }
}

Suspension::Triangles Suspension::CollectBelow(const Vector3& start, float reach)
{
    constexpr float kMargin = kProbeRadius + 0.01f;
    const float half = 0.5f * reach + kMargin;
    const Box column{start - Vector3{0, half - kMargin, 0}, {kMargin, half, kMargin}};
    const Track& track = *car_.track;
    const int count = track.collisionMesh.CollectTrianglesInOrientedBox(
        column, car_.body.pose, track.physicsSurfaces.data(), triangles_, CollideBodies);
    return {triangles_.data(), static_cast<size_t>(count)};
}

bool Suspension::ProbeGround(Triangles triangles, const Vector3& start, float reach, float& distance,
                             SphereHit& hit) const
{
    const Segment path{TransformPoint(start, car_.body.pose), car_.body.pose.Row(1) * -reach};
    float t = 1.0f;
    const bool found =
        !triangles.empty() && SweepSphereAgainstTriangles(triangles, path, kProbeRadius, t, hit, true);
    distance = t * reach;
    return found;
}

void Suspension::StandOn(Wheel& wheel, const SphereHit& hit)
{
    wheel.groundNormal = hit.triangleNormal;
    wheel.contact.contactPoint = hit.point;
    wheel.contact.contactNormal = hit.contactNormal;
    wheel.contact.surface = hit.surface;
    wheel.tireDynamics = &car_.TireDynamicsOn(hit.surface);
}

void Suspension::UpdateWheelContacts(float stepSeconds)
{
    const Track& track = *car_.track;
    const size_t count = track.collisionMesh.CollectTrianglesInOrientedBox(
        reach_, car_.body.pose, track.physicsSurfaces.data(), triangles_, CollideBodies);
    const std::array<float, 4> rollbar{RollbarForce(0), RollbarForce(1), RollbarForce(2), RollbarForce(3)};
    for (Wheel& wheel : car_.wheels)
    {
        // A detached wheel leaves a smaller one behind, so that the car does not rest on its corner.
        const float radius = wheel.detached ? 0.5f * wheel.radius : wheel.radius;
        const float reach = Axle(wheel).maxLength + wheel.radius;
        const Vector3& mount = wheel.mountPoint;
        const float inwards = std::copysign(0.75f * wheel.width - kProbeRadius, mount.x);
        const Vector3 start = mount + Vector3{-inwards, kProbeRadius, 0};

        // On finely meshed ground, one list cannot hold the triangles for all four wheels.
        const Triangles below =
            count < kMaxTriangles ? Triangles{triangles_.data(), count} : CollectBelow(start, reach);
        SphereHit hit;
        float distance;
        const bool hasGround = ProbeGround(below, start, reach, distance, hit);
        wheel.contact.inContact = hasGround;
        FollowGround(wheel, mount.y - std::max(distance - radius, 0.0f), hasGround, rollbar[wheel.index],
                     stepSeconds);
        if (wheel.contact.inContact)
            StandOn(wheel, hit);
    }
}

// The spring pushes the wheel down to the ground, or to the end of its travel.
void Suspension::FollowGround(Wheel& wheel, float groundHeight, bool hasGround, float rollbar,
                              float stepSeconds)
{
    SuspensionState& state = states_[wheel.index];
    const AxleBlock& axle = Axle(wheel);
    const float height = wheel.Centre().y, top = wheel.mountPoint.y - axle.minLength;
    const float weight = car_.wheels[0].mass * kGravity * car_.body.pose.Row(1).y;
    const float gained = (rollbar - weight - axle.SpringForce(state.length)) / wheel.mass * stepSeconds;
    const float freeHeight = height + (state.compressionRate + 0.5f * gained) * stepSeconds;
    const float freeRate = (state.compressionRate + gained) /
                           (1.0f + axle.Damping(state.compressionRate) * stepSeconds / wheel.mass);

    state.bumperOvershoot = 0.0f;
    float newHeight;
    if (hasGround && groundHeight >= freeHeight)
    {
        newHeight = std::min(groundHeight, top);
        state.bumperOvershoot = groundHeight - newHeight;
        state.compressionRate = (newHeight - height) / stepSeconds;
    }
    else
    {
        wheel.contact.inContact = false;
        newHeight = std::min(std::max(freeHeight, groundHeight), top);
        state.compressionRate = freeHeight > top ? 0.7f * freeRate : freeRate;
    }
    state.length = wheel.mountPoint.y - newHeight;
    wheel.local[3][1] = newHeight;
}

void Suspension::UpdateSteeringGeometry()
{
    TurnFrontWheel(car_.wheels[0]);
    TurnFrontWheel(car_.wheels[1]);
    TurnRearWheel(car_.wheels[2]);
    TurnRearWheel(car_.wheels[3]);
}

// The outer wheel turns less than the inner one.
void Suspension::TurnFrontWheel(Wheel& wheel) const
{
    const BodyParams& params = car_.params.body;
    const bool isLeft = wheel.index == 0, turnsIn = (car_.steering >= 0.0f) == isLeft;
    const float angle =
        car_.steering * kDegree * (turnsIn ? params.tireTurnAngleIn : params.tireTurnAngleOut);
    const float lean = frontAxle_.camberAngle + frontAxle_.CamberOfTravel(states_[wheel.index].length) +
                       std::fabs(angle) * (turnsIn ? frontAxle_.camberChangeIn : frontAxle_.camberChangeOut);
    const float camber = isLeft ? lean : -lean;

    const Vector3 ahead{std::sin(angle), 0, std::cos(angle)};
    const Vector3 up{std::sin(camber) * ahead.z, std::cos(camber), -std::sin(camber) * ahead.x};
    wheel.local.SetRow(0, Cross(up, ahead));
    wheel.local.SetRow(1, up);
    wheel.local.SetRow(2, ahead);
}

void Suspension::TurnRearWheel(Wheel& wheel) const
{
    const float side = wheel.index == 2 ? 1.0f : -1.0f; // right and left
    float lean = rearAxle_.camberAngle;
    if (rearAxle_.independent)
        lean += rearAxle_.CamberOfTravel(states_[wheel.index].length);
    else
    {
        // A rigid axle keeps both wheels parallel.
        const Vector3 across = car_.wheels[2].Centre() - car_.wheels[3].Centre();
        lean -= side * ArcTan(across.y / across.x);
    }
    const float camber = side * lean;
    const Vector3 up{std::sin(camber), std::cos(camber), 0};
    wheel.local.SetRow(0, {up.y, -up.x, 0});
    wheel.local.SetRow(1, up);
    wheel.local.SetRow(2, {0, 0, 1});
}

void Suspension::DropBody()
{
    constexpr float kDeepest = 15.0f;
    float drop = kDeepest;
    for (const Wheel& wheel : car_.wheels)
    {
        const Vector3 start = wheel.mountPoint + Vector3{0, kProbeRadius, 0};
        SphereHit hit;
        float distance;
        if (ProbeGround(CollectBelow(start, kDeepest), start, kDeepest, distance, hit))
            drop = std::min(drop, distance - Axle(wheel).staticLength - wheel.radius);
    }
    if (drop < kDeepest)
        car_.body.pose.SetTranslation(car_.body.Position() - drop * car_.body.pose.Row(1));
}

void Suspension::PlaceWheels()
{
    constexpr float kMargin = 1.0f;
    for (Wheel& wheel : car_.wheels)
    {
        const AxleBlock& axle = Axle(wheel);
        const float lowest = wheel.radius + axle.maxLength;
        const Vector3 start = wheel.mountPoint + Vector3{0, kProbeRadius, 0};
        SphereHit hit;
        float distance;
        wheel.contact.inContact =
            ProbeGround(CollectBelow(start, lowest + kMargin), start, lowest + kMargin, distance, hit) &&
            distance <= lowest;
        if (wheel.contact.inContact)
            StandOn(wheel, hit);
        const float length = wheel.contact.inContact ? distance - wheel.radius : axle.maxLength;
        states_[wheel.index] = {.length = std::max(length, axle.minLength)};
        wheel.local.SetTranslation(wheel.mountPoint - Vector3{0, states_[wheel.index].length, 0});
    }
}

void Suspension::ProbeWheels()
{
    constexpr float kReach = kProbeRadius + 0.015f;
    const Track& track = *car_.track;
    const Matrix4& pose = car_.body.pose;
    for (Wheel& wheel : car_.wheels)
    {
        const Vector3 foot =
            TransformPoint(wheel.Centre(), pose) + pose.Row(1) * (kProbeRadius - wheel.radius);
        const int count = track.collisionMesh.CollectTrianglesInBox(
            {foot, {kReach, kReach, kReach}}, track.physicsSurfaces.data(), triangles_, CollideBodies);
        SphereHit hit;
        wheel.contact.inContact = SphereOverlapsTriangles(
            Triangles{triangles_.data(), static_cast<size_t>(count)}, foot, kReach, hit, true);
        if (wheel.contact.inContact)
            StandOn(wheel, hit);
    }
}
