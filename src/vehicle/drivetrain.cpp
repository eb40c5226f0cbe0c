#include "vehicle/drivetrain.h"

#include "vehicle/car.h"

#include <algorithm>
#include <cmath>

namespace
{
DriveType DriveTypeOf(const BodyParams& body)
{
    if (!body.frontTraction)
        return REAR_WHEEL_DRIVE;
    return body.rearTraction ? ALL_WHEEL_DRIVE : FRONT_WHEEL_DRIVE;
}
} // namespace

Drivetrain::Drivetrain(Car& car)
    : car(car), engine(car.params), gearbox(*this), finalDrive(*this), frontAxle(*this), rearAxle(*this),
      driveType(DriveTypeOf(car.params.body))
{
}

void Drivetrain::Connect()
{
    engine.Drive(gearbox);
    gearbox.Drive(finalDrive);
    auto& wheels = car.wheels;
    if (driveType == REAR_WHEEL_DRIVE)
        finalDrive.Drive(wheels[2], wheels[3]);
    else if (driveType == FRONT_WHEEL_DRIVE)
        finalDrive.Drive(wheels[0], wheels[1]);
    else
    {
        finalDrive.Drive(frontAxle, rearAxle);
        frontAxle.Drive(wheels[0], wheels[1]);
        rearAxle.Drive(wheels[2], wheels[3]);
    }
}

void Drivetrain::Setup()
{
    const CarParams& params = car.params;
    engine.Setup();
    finalDrive.Setup(driveType == FRONT_WHEEL_DRIVE ? params.frontDifferential : params.rearDifferential,
                     params.transmission.endRatio);
    frontAxle.Setup(params.frontDifferential, 1.0f);
    rearAxle.Setup(params.rearDifferential, 1.0f);
    gearbox.Setup();
    gearbox.ComputeShiftSpeeds();
}

float Drivetrain::DrivenWheelRadius() const
{
    const TireParams& tires = car.params.tires;
    return driveType == FRONT_WHEEL_DRIVE ? tires.front.radius : tires.rear.radius;
}

float Drivetrain::DrivenWheelSpeed() const
{
    return finalDrive.spinRate * DrivenWheelRadius();
}

void Drivetrain::Reset()
{
    engine.Reset();
    finalDrive.Reset();
    frontAxle.Reset();
    rearAxle.Reset();
    gearbox.Reset();
    clutchLocked_ = true;
    clutchEngagement = clutchCapacity_ = 0.0f;
}

void Drivetrain::SetSpeed(float speed)
{
    for (Wheel& wheel : car.wheels)
        wheel.spinRate = speed / wheel.radius;
    if (driveType == ALL_WHEEL_DRIVE)
    {
        frontAxle.Integrate(0.0f);
        rearAxle.Integrate(0.0f);
    }
    finalDrive.Integrate(0.0f);
    gearbox.requestedGear = 1; // from neutral, it would wait for revs
    gearbox.EngageAtOnce(gearbox.GetAutomaticGear());
    gearbox.spinRate = finalDrive.spinRate * finalDrive.ratio;
    engine.spinAcceleration = 0.0f;
    engine.SetSpinRate(gearbox.spinRate * gearbox.ratio);
}

void Drivetrain::UpdateEngine()
{
    // Braking in gear can drag the engine so far below idle that it would not recover by itself.
    constexpr float kHeldDown = 0.95f, kCatches = 0.5f;
    const bool isHeldDown =
        gearbox.currentGear == GEAR_NEUTRAL && engine.rpm < kHeldDown * engine.Params().idleRpm;
    engine.SetThrottle(isHeldDown ? std::max(car.throttle, kCatches) : car.throttle,
                       0.1f + 0.9f * gearbox.ShiftClutch());
    engine.ComputeTorque(DrivenWheelSpeed());
}

void Drivetrain::MoveClutch()
{
    constexpr float kPressedPedal = 0.001f;
    float clutch = 1.0f;
    stall_ = 1.0f;
    if (engine.rpm < engine.Params().idleRpm)
    {
        const float above = (engine.rpm - engine.MinRpm()) / (engine.Params().idleRpm - engine.MinRpm());
        stall_ = std::max(above, 0.0f);
        if (car.throttle <= kPressedPedal)
            clutch = stall_;
    }
    clutch = std::min(clutch, gearbox.ShiftClutch());
    if (gearbox.currentGear == GEAR_NEUTRAL)
    {
        clutch = 0.0f;
        clutchLocked_ = false;
    }
    clutchEngagement = clutch;
    clutchCapacity_ =
        (0.7f * clutch * clutch * clutch + 0.3f * clutch) * car.params.transmission.clutchTorque;
}

void Drivetrain::ApplyEngineTorque(float stepSeconds)
{
    MoveClutch();
    const float slip = engine.spinRate - gearbox.spinRate * gearbox.ratio;
    const float clutchTorque = slip > 0.0f ? clutchCapacity_ : -clutchCapacity_;
    const float input = clutchLocked_ ? clutchEngagement * engine.torque : clutchTorque;
    SolveDifferentials(input * engine.totalRatio, stepSeconds);

    // Towards the engine, each part turns faster by its ratio, as long as the clutch holds.
    gearbox.spinAcceleration = finalDrive.spinAcceleration * finalDrive.ratio;
    if (clutchLocked_)
        engine.spinAcceleration = gearbox.spinAcceleration * gearbox.ratio;
    else
        engine.spinAcceleration = (engine.torque - stall_ * clutchTorque) / engine.inertia;
}

void Drivetrain::SolveDifferentials(float wheelTorque, float stepSeconds)
{
    if (driveType == ALL_WHEEL_DRIVE)
    {
        frontAxle.Solve(0.5f * wheelTorque, engine.reflectedInertia, stepSeconds);
        rearAxle.Solve(0.5f * wheelTorque, engine.reflectedInertia, stepSeconds);
        finalDrive.spinAcceleration = 0.5f * (frontAxle.spinAcceleration + rearAxle.spinAcceleration);
    }
    else
        finalDrive.Solve(wheelTorque, clutchLocked_ ? engine.reflectedInertia : finalDrive.reflectedInertia,
                         stepSeconds);
}

void Drivetrain::Integrate(float stepSeconds)
{
    constexpr float kTearsLoose = 2.0f, kEqual = 0.001f; // rad/s across the clutch
    const float slip = engine.spinRate - gearbox.spinRate * gearbox.ratio;
    if (clutchLocked_ && std::fabs(slip) > kTearsLoose)
        clutchLocked_ = false;

    engine.Integrate(stepSeconds);
    gearbox.Integrate(stepSeconds);
    if (driveType == ALL_WHEEL_DRIVE)
    {
        frontAxle.Integrate(stepSeconds);
        rearAxle.Integrate(stepSeconds);
    }
    finalDrive.Integrate(stepSeconds);
    gearbox.spinRate = finalDrive.spinRate * finalDrive.ratio;

    // In neutral, equal speeds mean nothing: engine and gearbox are not connected.
    if (clutchLocked_ || gearbox.currentGear == GEAR_NEUTRAL)
        return;
    const float target = gearbox.spinRate * gearbox.ratio, slipNow = engine.spinRate - target;
    if (std::fabs(slipNow) < kEqual || slip * slipNow < 0.0f)
    {
        clutchLocked_ = true;
        engine.spinRate = target;
    }
}
