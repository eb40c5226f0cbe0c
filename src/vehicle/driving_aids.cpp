#include "vehicle/driving_aids.h"

#include "core/units.h"
#include "vehicle/car.h"

#include <algorithm>
#include <cmath>

namespace
{
class DrivingAids
{
public:
    explicit DrivingAids(Car& car);
    void Apply() const;

private:
    void ControlSlide(const Wheel& wheel) const;
    void SteerTowardsCurve() const;
    void Brake() const;
    void StopSpin() const;
    void Push() const;

    Vector3 AxleCentre(const Wheel& wheel) const { return car_.body.Position() + ahead_ * wheel.Centre().z; }
    // Sideways speed at the middle of the wheel's axle.
    float SideSpeed(const Wheel& wheel) const
    {
        return Dot(car_.body.VelocityAt(AxleCentre(wheel)), AxleOf(wheel));
    }
    Vector3 AxleOf(const Wheel& wheel) const
    {
        return TransformDirection(wheel.local.Row(0), car_.body.pose);
    }
    float Fading(float reduction) const { return 1.0f - drive_ * reduction; }

    Car& car_;
    const BodyParams& params_;
    const Vector3 side_, ahead_;
    const float speed_;
    const float mass_;  // of the chassis
    const float drive_; // throttle minus brake: drivers who want to slide get less help

    // Averages over the wheels on the ground.
    float onGround_ = 0.0f;                                       // fraction of all wheels
    float underSteer_ = 0.0f, slowDown_ = 0.0f, antiSpin_ = 0.0f; // of their surfaces
};

DrivingAids::DrivingAids(Car& car)
    : car_(car), params_(car.params.body), side_(car.body.pose.Row(0)), ahead_(car.body.pose.Row(2)),
      speed_(Length(car.body.linearVelocity)), mass_(car.params.mass),
      drive_(std::max(car.throttle - car.brake, 0.0f))
{
    int wheels = 0;
    for (const Wheel& wheel : car.wheels)
    {
        if (!wheel.contact.inContact)
            continue;
        ++wheels;
        underSteer_ += wheel.tireDynamics->underSteer;
        slowDown_ += wheel.tireDynamics->slowDown;
        antiSpin_ += wheel.tireDynamics->antiSpin;
    }
    if (wheels == 0)
        return;
    onGround_ = 0.25f * wheels;
    for (float* mean : {&underSteer_, &slowDown_, &antiSpin_})
        *mean /= wheels;
}

void DrivingAids::Apply() const
{
    if (onGround_ == 0.0f)
        return;
    for (const Wheel& wheel : car_.wheels)
        if (wheel.contact.inContact)
            ControlSlide(wheel);
    SteerTowardsCurve();
    car_.body.force -= car_.body.linearVelocity * (mass_ * slowDown_);
    Brake();
    StopSpin();
    Push();
}

// Reduces the sideways speed. At the front, part of the force acts along the car's side axis instead of the
// steered wheel's, which causes understeer.
void DrivingAids::ControlSlide(const Wheel& wheel) const
{
    const TireDynamics& ground = *wheel.tireDynamics;
    const float balance = params_.slideControlBalance;
    const float reduction =
        wheel.IsFront() ? params_.slideControlFrontReduction : params_.slideControlRearReduction;
    const float rate = (balance + (1.0f - balance) * std::fabs(wheel.tire.longitudinalGripUse)) *
                       Fading(reduction) * ground.slideControl * 0.25f * mass_;
    const Vector3 velocity = car_.body.VelocityAt(TransformPoint(wheel.Centre(), car_.body.pose));
    const Vector3 axle = AxleOf(wheel);
    const float alongCar = wheel.IsFront() ? ground.slideUnderSteer : 0.0f;
    const Vector3 force =
        side_ * (Dot(velocity, side_) * alongCar) + axle * (Dot(velocity, axle) * (1.0f - alongCar));
    car_.AddForceAt(force * -rate, AxleCentre(wheel));
}

// Turns the car towards the curve that the player steers. Speed makes it wider and the help stronger.
void DrivingAids::SteerTowardsCurve() const
{
    const float fromSpeed = params_.arcadeSteerBalanceFactor.a;
    if (speed_ <= fromSpeed)
        return;
    const Wheel &left = car_.wheels[0], &right = car_.wheels[1];
    const float frontOnGround = 0.5f * (left.contact.inContact + right.contact.inContact);
    const float handbrake = 1.0f - 0.75f * std::max(car_.handbrake, 0.0f);
    const ParameterPair& rate = params_.arcadeSteerBalanceRate;
    const float width = std::max(rate.a + underSteer_ * rate.b * speed_, 1.0f);
    const float curvature = car_.steering * params_.tireTurnAngleOut * kDegree / width;

    const float wanted = curvature * Dot(car_.body.linearVelocity, ahead_);
    const float turning = Dot(car_.body.angularVelocity, car_.body.pose.Row(1));
    const float share = (speed_ - fromSpeed) * params_.arcadeSteerBalanceFactor.b;
    const float yaw = share * (wanted - turning) * frontOnGround * handbrake;
    const float force = yaw * car_.shape.unitInertia.y * car_.body.mass / car_.stepSeconds;
    car_.AddForceAt(side_ * force, AxleCentre(left));
}

void DrivingAids::Brake() const
{
    constexpr float kPedal = 0.05f;
    if (car_.brake <= kPedal || speed_ <= 1.0f)
        return;
    car_.body.force -= car_.body.linearVelocity *
                       (params_.arcadeBrakePower * mass_ * onGround_ * car_.brake * kGravity / speed_);
}

// Holds the tail when it tries to overtake the nose.
void DrivingAids::StopSpin() const
{
    constexpr float kFromSpeed = 5.0f; // m/s
    const Wheel &front = car_.wheels[0], &rear = car_.wheels[3];
    if (speed_ <= kFromSpeed)
        return;
    const float frontSpeed = SideSpeed(front), rearSpeed = SideSpeed(rear);
    const bool sameSide = (frontSpeed < 0.0f) == (rearSpeed < 0.0f);
    if (sameSide && std::fabs(rearSpeed) <= std::fabs(frontSpeed))
        return;
    const float rate = mass_ * Fading(params_.antiSpinReduction) * onGround_ * antiSpin_ * 0.5f;
    car_.AddForceAt(side_ * ((frontSpeed - rearSpeed) * rate), AxleCentre(rear));
}

// Turbo, nitro and catch-up push the car's body instead of turning its wheels.
void DrivingAids::Push() const
{
    const Drivetrain& drivetrain = car_.drivetrain;
    const CarEngine& engine = drivetrain.engine;
    float push = std::max(car_.catchUpBonus + engine.Params().turboAcceleration, 0.0f);
    if (engine.nitroReserve > 0.001f)
        push += car_.nitro * engine.Params().nitroAcceleration;
    const float force = engine.GetTorque(engine.rpm, drivetrain.DrivenWheelSpeed()) *
                        drivetrain.clutchEngagement * push * car_.body.mass * onGround_ * car_.throttle *
                        kGravity;
    car_.body.force += ahead_ * (drivetrain.gearbox.currentGear == GEAR_REVERSE ? -force : force);
}
} // namespace

void ApplyDrivingAids(Car& car)
{
    DrivingAids(car).Apply();
}
