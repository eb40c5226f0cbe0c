#include "app/event_ids.h"
#include "app/event_manager.h"
#include "app/race_status.h"
#include "core/fatal_error.h"
#include "physics/physics_world.h"
#include "vehicle/car.h"
#include "vehicle/driving_aids.h"
#include "vehicle/player.h"

#include <algorithm>
#include <cmath>

void Car::BeginFrame(int32_t clock, int frameMs)
{
    for (float* control : {&throttle, &brake, &handbrake})
        *control = std::clamp(*control, 0.0f, 1.0f);
    steering = std::clamp(steering, -1.0f, 1.0f);
    raceClock = clock;
    frameSeconds = 0.001f * frameMs;
    bodyContacts.clear();
}

void Car::PreStep()
{
    stepSeconds = world->stepLength;
    ragdollContacts.clear();
    stepStartVelocity_ = body.linearVelocity;
    driverPointVelocity_ = DriverPointVelocity();
    BurnNitro();
    ApplyForces();
}

void Car::ApplyForces()
{
    ApplyGravity();
    ApplyAir();
    suspension.ApplyForces(stepSeconds);
    UpdateBrakeTorques();
    drivetrain.UpdateEngine();
    for (Wheel& wheel : wheels)
        wheel.UpdateTireForces(stepSeconds);
}

void Car::BurnNitro()
{
    if (nitro <= 0.001f)
        return;
    float& reserve = drivetrain.engine.nitroReserve;
    const float used = std::min(nitro * stepSeconds, reserve);
    reserve -= used;
    if (used > 0.0f && GetRaceMode().isOnline && player.GetType() == PLAYERTYPE_LOCAL)
        player.Tell(EVENT_NITRO_USED, EventFloat(used));
}

// Only the chassis has weight. In the air a car falls faster than in reality, which makes it feel heavy.
void Car::ApplyGravity()
{
    constexpr float kFalling = 1.2f;
    const bool touches =
        std::any_of(wheels.begin(), wheels.end(), [](const Wheel& wheel) { return wheel.contact.inContact; });
    body.force.y -= params.mass * kGravity * (touches ? 1.0f : kFalling);
}

void Car::ApplyAir()
{
    constexpr float kDownforce = 0.0011772f; // 1/m, per kg
    constexpr float kHalfDensity = 0.6025f;  // kg/m³
    const Vector3& velocity = body.linearVelocity;
    const float speedSq = LengthSq(velocity);
    body.force -= body.pose.Row(1) * (speedSq * params.mass * kDownforce);
    if (speedSq <= 1.0f)
        return;
    const Vector3 direction = TransformDirectionInverse(velocity, body.pose);
    const Vector3& areas = model.projectedAreas;
    const float area = (direction.x * direction.x * areas.x + direction.y * direction.y * areas.y +
                        direction.z * direction.z * areas.z) /
                       speedSq;
    const Vector3 drag = velocity * (-area * params.body.aeroDrag * std::sqrt(speedSq) * kHalfDensity);
    AddForceAt(drag, TransformPoint(params.body.aeroDragLoc, body.pose));
}

// Off the throttle with an idling engine, the car stays put on any slope.
float Car::IdleBrake() const
{
    constexpr float kReleasedPedal = 0.01f, kRolling = 5.0f, kFadeRpm = 500.0f;
    const CarEngine& engine = drivetrain.engine;
    if (throttle > kReleasedPedal || std::fabs(Dot(body.linearVelocity, body.pose.Row(2))) >= kRolling)
        return 0.0f;
    return std::clamp((engine.Params().idleRpm + kFadeRpm - engine.rpm) / kFadeRpm, 0.0f, 1.0f);
}

void Car::UpdateBrakeTorques()
{
    const BodyParams& values = params.body;
    const float pedal = 0.5f * std::max(brake, IdleBrake()) * values.brakeTorque;
    const float front = pedal * values.brakeBalance;
    const float rear = pedal - front + 0.5f * handbrake * values.handBrakeTorque;
    for (Wheel& wheel : wheels)
        wheel.brakeTorque = wheel.IsFront() ? front : rear;
}

void Car::ApplyChassisForces()
{
    ApplyDrivingAids(*this);
    drivetrain.ApplyEngineTorque(stepSeconds);
}

void Car::IntegrateStep()
{
    model.root.local = model.root.world = body.pose;
    suspension.UpdateWheelContacts(stepSeconds);
    for (Wheel& wheel : wheels)
        wheel.Integrate(stepSeconds);
    drivetrain.Integrate(stepSeconds);
}

// The velocity of the driver's head from the car's rotation.
Vector3 Car::DriverPointVelocity() const
{
    return Cross(body.angularVelocity, TransformDirection(driverPoint, body.pose));
}

void Car::UpdateMotion()
{
    constexpr float kFollows = 0.35f;
    stepAcceleration = (body.linearVelocity - stepStartVelocity_) * (1.0f / stepSeconds);
    // A stationary car trembles on its springs, which must not show.
    const float moving = std::clamp((Length(body.linearVelocity) - 0.1f) * 2.5f, 0.0f, 1.0f);
    const Vector3 turning = (DriverPointVelocity() - driverPointVelocity_) * (1.0f / stepSeconds);
    const Vector3 acceleration = (stepAcceleration + turning) * moving;
    driverPointAcceleration_ += (acceleration - driverPointAcceleration_) * kFollows;
    damage.ProcessRagdollContacts();
}

void Car::AdvanceStepTime()
{
    raceClock += world->stepMilliseconds;
    suspension.UpdateSteeringGeometry();
}

void Car::UpdateParts()
{
    resetDetection.Update(*this, world->stepMilliseconds);
    parts.Step(stepSeconds);
    if (!bodyContacts.empty())
        lastContactTime = raceClock;
}

void Car::ProbeWheelGround()
{
    world->UpdateBodyBounds(body);
    suspension.ProbeWheels();
}

void Car::Reset(const Vector3& position, const Matrix4& orientation, float speed)
{
    ++resets;
    throttle = brake = handbrake = steering = nitro = 0.0f;
    brakeHeld = false;
    resetDetection.Clear();
    visuals.Reset();
    emitters.EndMarks();
    driverPointAcceleration_ = {};
    driver.SetPhysicsEnabled(false);
    drivetrain.Reset();
    for (Wheel& wheel : wheels)
        wheel.Reset();

    Matrix4 pose = orientation;
    pose.SetTranslation(position + orientation.Row(1)); // searches for the ground from a metre above
    body.SetPose(pose);
    suspension.DropBody();
    suspension.PlaceWheels();
    Settle();

    for (Wheel& wheel : wheels)
        wheel.Reset();
    drivetrain.engine.Reset();
    if (speed > 0.0f)
    {
        body.linearVelocity = body.pose.Row(2) * speed;
        drivetrain.SetSpeed(speed);
        parts.ResetPose(); // moves loose doors along
    }
}

// Simulates the car alone for a second until it rests on its springs.
void Car::Settle()
{
    constexpr int kSteps = 100;
    stepSeconds = 0.01f;
    body.ClearAccumulators();
    parts.ResetPose();
    for (int i = 0; i < kSteps; ++i)
    {
        ApplyForces();
        ApplyChassisForces();
        body.IntegrateFree(stepSeconds);
        IntegrateStep();
        suspension.UpdateSteeringGeometry();
        if (!std::isfinite(LengthSq(body.linearVelocity) + LengthSq(body.Position())))
            FatalError("PropertyDb: the car '%s' cannot stand on its wheels with these values",
                       params.name.c_str());
    }
    body.ClearAccumulators();
    if (inWorld)
        world->UpdateBodyBounds(body);
    parts.ResetPose();
}
