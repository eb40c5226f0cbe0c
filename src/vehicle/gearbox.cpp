#include "vehicle/gearbox.h"

#include "core/units.h"
#include "vehicle/car.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

namespace
{
constexpr float kNever = std::numeric_limits<float>::infinity();

// Neutral uses first gear's values.
const TransmissionParams::Gear& GearOf(const TransmissionParams& transmission, int gear)
{
    return transmission.gears[gear == GEAR_REVERSE ? 0 : std::max(gear, 1)];
}
} // namespace

void Gearbox::Setup()
{
    // The car may have lost gears while it drives.
    const int highest = drivetrain_.car.params.transmission.numGears;
    requestedGear = std::min(requestedGear, highest);
    SetGear(std::min(currentGear, highest));
}

void Gearbox::Reset()
{
    DrivetrainNode::Reset();
    EngageAtOnce(GEAR_NEUTRAL);
}

void Gearbox::SetGear(int gear)
{
    const TransmissionParams::Gear& params = GearOf(drivetrain_.car.params.transmission, gear);
    currentGear = gear;
    inertia = params.inertia;
    ratio = params.ratio;
    drivetrain_.UpdateRatios();
}

void Gearbox::EngageAtOnce(int gear)
{
    requestedGear = gear;
    shiftState_ = IDLE;
    SetGear(gear);
}

void Gearbox::RequestGear(int gear)
{
    const TransmissionParams& params = drivetrain_.car.params.transmission;
    if (gear < GEAR_REVERSE || gear > params.numGears || gear == requestedGear)
        return;
    requestedGear = gear;
    if (shiftState_ == IDLE)
    {
        shiftTimer_ = 0.0f;
        shiftState_ = RELEASING;
        if (currentGear == GEAR_NEUTRAL)
        {
            SetGear(gear);
            shiftTimer_ = params.clutchReleaseTime;
            shiftState_ = ENGAGING;
        }
    }
    else if (shiftState_ == ENGAGING)
    {
        shiftState_ = RELEASING;
        shiftTimer_ = (1.0f - shiftTimer_ / params.clutchEngageTime) * params.clutchReleaseTime;
    }
}

void Gearbox::Integrate(float stepSeconds)
{
    spinRate += stepSeconds * spinAcceleration;
    if (shiftState_ == IDLE)
        return;
    const TransmissionParams& params = drivetrain_.car.params.transmission;
    shiftTimer_ += stepSeconds;
    if (shiftState_ == RELEASING && shiftTimer_ >= params.clutchReleaseTime)
    {
        SetGear(requestedGear);
        shiftState_ = ENGAGING;
    }
    else if (shiftState_ == ENGAGING && shiftTimer_ >= params.clutchReleaseTime + params.clutchEngageTime)
        shiftState_ = IDLE;
}

float Gearbox::ShiftClutch() const
{
    if (shiftState_ == IDLE)
        return 1.0f;
    const TransmissionParams& params = drivetrain_.car.params.transmission;
    return shiftTimer_ <= params.clutchReleaseTime
               ? 1.0f - shiftTimer_ / params.clutchReleaseTime
               : (shiftTimer_ - params.clutchReleaseTime) / params.clutchEngageTime;
}

int Gearbox::GetDisplayGear() const
{
    return ShiftClutch() < 0.5f ? GEAR_NEUTRAL : currentGear;
}

int Gearbox::GetAutomaticGear() const
{
    constexpr float kStandingSpeed = 1.5f; // m/s
    constexpr float kWheelSpin = 1.15f;    // wheelspin up to this factor counts as speed
    constexpr float kHysteresis = 10.0f;   // km/h

    const RigidBody& body = drivetrain_.car.body;
    const CarEngine& engine = drivetrain_.engine;
    const float ahead = Dot(body.linearVelocity, body.pose.Row(2));
    if (requestedGear == GEAR_NEUTRAL)
        return engine.rpm > engine.Params().peakTorqueRpm ? 1 : GEAR_NEUTRAL;
    int gear = std::max(requestedGear, 1);
    if (gear == 1 && std::fabs(ahead) < kStandingSpeed && engine.rpm < engine.Params().idleRpm)
        return GEAR_NEUTRAL;

    const int gears = drivetrain_.car.params.transmission.numGears;
    const float groundSpeed = std::max(ahead, 0.0f), wheelSpeed = drivetrain_.DrivenWheelSpeed();
    const float speed = kKmh * std::clamp(wheelSpeed, groundSpeed, kWheelSpin * groundSpeed);
    while (gear > 1 && speed <= upshiftSpeed[gear - 1] - kHysteresis &&
           (gear == gears || speed <= upshiftSpeed[gear]))
        --gear;
    while (gear < gears && speed >= upshiftSpeed[gear])
        ++gear;
    return gear;
}

// Pull at the wheels, for comparing gears. `speed` is in km/h.
float Gearbox::PullAt(int gear, float speed) const
{
    const float gearRatio = drivetrain_.car.params.transmission.gears[gear].ratio;
    return gearRatio * drivetrain_.engine.GetTorque(RpmAt(gear, speed), speed / kKmh);
}

float Gearbox::RpmAt(int gear, float speed) const
{
    const TransmissionParams& params = drivetrain_.car.params.transmission;
    constexpr float kTwoPi = 2.0f * std::numbers::pi_v<float>;
    const float wheelRpm = 60.0f * speed / kKmh / (kTwoPi * drivetrain_.DrivenWheelRadius());
    return wheelRpm * params.gears[gear].ratio * params.endRatio;
}

void Gearbox::ComputeShiftSpeeds()
{
    constexpr float kFirst = 10.0f, kLast = 400.0f, kStep = 0.25f; // km/h
    upshiftSpeed.fill(kNever);
    const int gears = drivetrain_.car.params.transmission.numGears;
    const float redLine = drivetrain_.engine.Params().redLineRpm;
    int gear = 1;
    for (float speed = kFirst; speed < kLast && gear < gears; speed += kStep)
        if (PullAt(gear + 1, speed) > PullAt(gear, speed) || RpmAt(gear, speed) >= redLine)
            upshiftSpeed[gear++] = speed;
}
