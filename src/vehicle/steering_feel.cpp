#include "vehicle/steering_feel.h"

#include "core/controller.h"
#include "core/force_feedback.h"
#include "vehicle/car.h"
#include "world/track.h"

#include <algorithm>
#include <cmath>

namespace
{
constexpr int kTickMs = 20;
constexpr int kFullForce = 10000;

// Continuous effects
enum RoadEffect
{
    STEERING_FORCE,
    CENTRING,
    DAMPING,
    SURFACE,
    ROAD_EFFECTS,
};
constexpr RoadEffect kPattern[] = {STEERING_FORCE, CENTRING, STEERING_FORCE, DAMPING,
                                   STEERING_FORCE, CENTRING, STEERING_FORCE, SURFACE};

enum SurfaceFeel
{
    FEEL_LOOSE, // the steering wheel keeps moving by itself
    FEEL_SMOOTH,
    FEEL_HUM,
    FEEL_RATTLE,
};

// `tireDynamics` is a row of Data.Physics.TireDynamics.
SurfaceFeel FeelOf(int tireDynamics)
{
    constexpr SurfaceFeel kFeels[] = {FEEL_SMOOTH, FEEL_HUM,    FEEL_HUM,   FEEL_LOOSE,
                                      FEEL_LOOSE,  FEEL_RATTLE, FEEL_RATTLE};
    return static_cast<size_t>(tireDynamics) < std::size(kFeels) ? kFeels[tireDynamics] : FEEL_LOOSE;
}

float UpTo1(float value)
{
    return std::min(value, 1.0f);
}

// Rises from 0 at a speed change of `from` to full force at 10 m/s.
float ForceOf(float speedChange, float from)
{
    return std::clamp((speedChange - from) / (10.0f - from), 0.0f, 1.0f) * kFullForce;
}

void PlaySteeringForce(const Car& car, ForceFeedback& feedback, float speed, float shake)
{
    constexpr float kMost = 9000.0f, kMostWithShake = 80000.0f;
    float force = 0.0f, rearSlide = 0.0f;
    for (const Wheel& wheel : car.wheels)
        if (wheel.contact.inContact)
            (wheel.IsFront() ? force : rearSlide) +=
                wheel.IsFront() ? -wheel.tire.lateralForce : wheel.contact.contactLateralVelocity;
    force *= UpTo1(speed / 3.0f);
    // The wheel goes light when the tail steps out.
    force *= 1.0f - std::clamp((std::fabs(0.5f * rearSlide) - 5.0f) / 12.0f, 0.0f, 1.0f);
    force = std::clamp(force, -kMost, kMost) + shake;
    feedback.PlayConstantForceAtAngle(static_cast<int>(std::min(std::fabs(force), kMostWithShake)),
                                      force < 0.0f ? 90 : 270);
}

void PlayCentring(const Car& car, ForceFeedback& feedback, float speed, float shake)
{
    const auto extended = [&car](int wheel)
    { return car.suspension.State(wheel).length / car.suspension.Axle(car.wheels[wheel]).maxLength; };
    const float roll = std::clamp((extended(1) - extended(0)) * 9000.0f, -5000.0f, 5000.0f);
    const float offset = roll + std::clamp(shake, -1.0f * kFullForce, 1.0f * kFullForce);
    const int strength = static_cast<int>(std::lround(UpTo1(speed * 0.04f) * 7500.0f));
    feedback.PlaySpring(static_cast<int>(offset), strength, strength);
}

void PlaySurface(const Car& car, ForceFeedback& feedback, float speed)
{
    constexpr int kPeriodMs = 50;
    SurfaceFeel feel = FEEL_LOOSE;
    float load = 0.0f;
    for (const Wheel& wheel : car.wheels)
    {
        if (!wheel.contact.inContact)
            continue;
        feel = std::max(feel, FeelOf(car.track->surfaces[wheel.contact.surface].tireDynamics));
        load += wheel.IsFront() ? wheel.contact.load : 0.0f;
    }
    const float halfWeight = 0.5f * car.body.mass * kGravity;
    const int strength = static_cast<int>(UpTo1(load / halfWeight) * 2000.0f * UpTo1(speed * 0.05f));
    if (feel == FEEL_LOOSE)
        feedback.PlayEffect(7, 4000, kPeriodMs);
    else if (feel == FEEL_SMOOTH)
        feedback.StopPeriodicEffects();
    else
        feedback.PlayEffect(feel == FEEL_HUM ? 5 : 6, strength, kPeriodMs);
}
} // namespace

void SteeringFeel::Update(Car& car, Controller& controller, int frameMs)
{
    ForceFeedback* feedback = controller.GetForceFeedback();
    if (!feedback)
        return;
    tickMs_ += frameMs;
    if (tickMs_ < kTickMs)
        return;
    tickMs_ %= kTickMs;
    Tick(car, controller, *feedback);
}

void SteeringFeel::Tick(Car& car, Controller& controller, ForceFeedback& feedback)
{
    const bool isSlow = controller.IsForceWheel();
    UpdateShake(car);
    if (PlayImpact(car, feedback, isSlow) && isSlow)
        return;
    if (car.driver.isOut)
    {
        feedback.Resume();
        feedback.StopSpring();
        feedback.StopDamper();
        feedback.StopConstantForce();
        feedback.StopPeriodicEffects();
        return;
    }

    const bool touches = car.wheels[0].contact.inContact || car.wheels[1].contact.inContact;
    if (touches && feedback.IsPaused())
    {
        feedback.Resume();
        if (isSlow)
            return;
    }
    else if (!touches && !feedback.IsPaused())
        return feedback.Pause();

    if (isSlow)
    {
        pattern_ = (pattern_ + 1) % std::size(kPattern);
        PlayRoad(car, feedback, kPattern[pattern_]);
    }
    else
        for (int effect = 0; effect < ROAD_EFFECTS; ++effect)
            PlayRoad(car, feedback, effect);

    constexpr int kJoltForce = kFullForce / 255;
    if (car.bumpRequest != 0 && controller.GetType() == CONTROLLER_TYPE_WHEEL)
        feedback.PlayEffect(0, car.bumpRequest * kJoltForce, kTickMs);
    else if (car.bumpRequest != 0)
        feedback.PlayBump(car.bumpRequest * kJoltForce);
    car.bumpRequest = 0;
}

void SteeringFeel::UpdateShake(const Car& car)
{
    constexpr float kFelt = 0.5f, kMost = 80000.0f, kLeast = 10.0f; // m/s; forces
    if (car.driver.isOut)
    {
        shake_ = 0.0f;
        return;
    }
    const float push = car.damage.strongestImpulse * car.body.inverseMass * car.damage.strongestNormal.x;
    if (std::fabs(push) > kFelt)
    {
        const float force = std::fabs(push) > 10.0f ? kFullForce : (std::fabs(push) - kFelt) * 2857.1428f;
        shake_ = std::clamp(shake_ + std::copysign(force, push), -kMost, kMost);
        shakeFading_ = 0.99f;
        return;
    }
    shake_ *= shakeFading_;
    if (std::fabs(shake_) < kLeast)
        shake_ = 0.0f;
    shakeFading_ *= 0.97f;
}

// Combines the hits of a short interval into one jolt, for the strongest. True when the interval was over.
bool SteeringFeel::PlayImpact(Car& car, ForceFeedback& feedback, bool isSlow)
{
    constexpr float kFelt = 2.0f; // m/s
    const int windowMs = isSlow ? 150 : 45;
    if (impactMs_ < windowMs)
    {
        impactMs_ += kTickMs;
        return false;
    }
    CarDamage& damage = car.damage;
    float impact = damage.ragdollImpact;
    if (!car.driver.isOut)
        impact = std::max(impact, damage.strongestImpulse * car.body.inverseMass);
    impactMs_ = 0;
    damage.strongestImpulse = damage.ragdollImpact = 0.0f;
    damage.strongestNormal = {};
    if (impact > kFelt)
        feedback.PlayBump(static_cast<int>(std::lround(ForceOf(impact, kFelt))));
    else if (isSlow)
        feedback.StopBump();
    return true;
}

void SteeringFeel::PlayRoad(const Car& car, ForceFeedback& feedback, int effect) const
{
    const float speed = Length(car.body.linearVelocity);
    if (effect == STEERING_FORCE)
        PlaySteeringForce(car, feedback, speed, shake_);
    else if (effect == CENTRING)
        PlayCentring(car, feedback, speed, shake_);
    else if (effect == DAMPING)
        feedback.PlayDamper(static_cast<int>(std::lround((1.0f - UpTo1(speed / 15.0f)) * 8000.0f)));
    else if (!feedback.IsPaused())
        PlaySurface(car, feedback, speed);
}
