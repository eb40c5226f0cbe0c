#include "vehicle/tire.h"

#include "core/trigonometry.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace
{
constexpr float kPi = std::numbers::pi_v<float>;
constexpr float kLeastFriction = 0.1f; // grip falls with load, but never below this

float SinOfAtan(float tangent)
{
    return tangent / std::sqrt(1.0f + tangent * tangent);
}

// Fraction of the maximum grip at a slip. It rises steeply, and falls slightly after the peak.
float GripAt(float slip)
{
    const float x = 0.714f * slip;
    return std::sin(1.4f * ArcTan(1.2f * x - 0.2f * ArcTan(x)));
}
} // namespace

Tire::Strength::Strength(const TireDynamics& ground, float load)
{
    const float kilonewtons = load * 0.001f;
    const float x = kilonewtons / ground.corneringStiffness.b;
    forwardStiffness = kilonewtons * ground.slipStiffness;
    sideStiffness = ground.corneringStiffness.a * 2.0f * x / (1.0f + x * x); // sin(2 atan x)
    camberStiffness = kilonewtons * (kilonewtons * 50.0f + 6.4f);
    const auto friction = [kilonewtons](const ParameterPair& pair)
    { return std::max(pair.a + kilonewtons * pair.b, kLeastFriction); };
    forwardFriction = friction(ground.forwardFriction);
    sideFriction = friction(ground.sideFriction);
}

void Tire::Setup(float wheelRadius)
{
    invRadius_ = 1.0f / wheelRadius;
    sideRate_ = invRadius_ / kPi;
    forwardRate_ = 10.0f * sideRate_;
}

void Tire::Reset()
{
    lateralForce = longitudinalForce = lateralGripUse = longitudinalGripUse = 0.0f;
    slipRatio = slipAngleTangent = inducedDrag = 0.0f;
    relaxationRatio = 1.0f;
}

void Tire::Update(const TireMotion& motion, const TireDynamics& ground, float stepSeconds)
{
    const Strength strength(ground, motion.load);
    FollowSlip(motion, stepSeconds);

    const float sideGrip = strength.sideFriction * motion.load;
    const float sideSlip = slipAngleTangent * strength.sideStiffness / sideGrip;
    // A tyre that leans into the corner needs less slip for the same force.
    const float lean = motion.camber * strength.camberStiffness / sideGrip;
    const float help = slipAngleTangent >= 0.0f ? 1.0f - lean : 1.0f + lean;
    ShareGrip(motion, strength, help >= 0.0001f ? sideSlip / help : sideSlip * 10000.0f);

    longitudinalForce = longitudinalGripUse * motion.load * strength.forwardFriction;
    lateralForce = lateralGripUse * sideGrip + TrailForce(motion, ground, strength, sideSlip);
    inducedDrag = std::fabs(SinOfAtan(slipAngleTangent) * lateralForce) * ground.inducedDrag;
    CalmDown(motion, strength);
}

void Tire::FollowSlip(const TireMotion& motion, float stepSeconds)
{
    const float speed = std::fabs(motion.forwardSpeed);
    relaxationRatio = 2.0f * speed * forwardRate_ * stepSeconds;
    sideRateNow_ = sideRate_;
    if (relaxationRatio >= 1.0f)
    {
        slipRatio = motion.slipSpeed / speed;
        slipAngleTangent = motion.sideSpeed / speed;
        return;
    }

    const float before = slipRatio;
    slipRatio += (motion.slipSpeed - speed * before) * forwardRate_ * stepSeconds;
    // Against oscillation: reduces slip that changes its sign or has the wrong one.
    if ((motion.slipSpeed < 0.0f) != (slipRatio < 0.0f))
        slipRatio *= -0.3f;
    if (before * slipRatio < 0.0f)
        slipRatio *= 0.3f;
    slipRatio = std::clamp(slipRatio, -20.0f, 50.0f);

    sideRateNow_ *= 40.0f - 39.0f * relaxationRatio;
    slipAngleTangent += (motion.sideSpeed - speed * slipAngleTangent) * sideRateNow_ * stepSeconds;
}

// Grip used for driving or braking is missing sideways, and vice versa.
void Tire::ShareGrip(const TireMotion& motion, const Strength& strength, float sideSlip)
{
    const float forwardSlip =
        strength.forwardStiffness * slipRatio / (strength.forwardFriction * motion.load);
    combinedSlip = std::sqrt(forwardSlip * forwardSlip + sideSlip * sideSlip);
    // At small slip, the stiffer direction gets more grip. In a full slide, the force opposes the motion.
    const float balance = strength.forwardFriction * strength.sideStiffness /
                          (strength.sideFriction * strength.forwardStiffness);
    const float sideWeight =
        combinedSlip > 2.0f * kPi
            ? 1.0f
            : 0.5f + 0.5f * balance - (0.5f - 0.5f * balance) * std::cos(0.5f * combinedSlip);
    const float grip = GripAt(combinedSlip), side = sideWeight * slipAngleTangent;
    const float slip = std::max(std::sqrt(slipRatio * slipRatio + side * side), 0.001f);
    longitudinalGripUse = grip * slipRatio / slip;
    lateralGripUse = std::sqrt(std::max(grip * grip - longitudinalGripUse * longitudinalGripUse, 0.0f));
    if (slipAngleTangent >= 0.0f)
        lateralGripUse = -lateralGripUse;
}

// The side force acts behind the wheel's centre. The trail is longest before the tyre slides.
float Tire::TrailForce(const TireMotion& motion, const TireDynamics& ground, const Strength& strength,
                       float sideSlip) const
{
    const float x = std::fabs(sideSlip) * ground.pneumaticOffset * 0.852f;
    const float trail = std::max(0.51f * std::sin(2.3f * ArcTan(3.75f * x - 2.75f * ArcTan(x))), 0.0f);
    const float force = ground.pneumaticTrail * motion.load * strength.sideFriction * invRadius_ * trail;
    return (sideSlip < 0.0f) != isRear ? -force : force;
}

// Otherwise a stationary car would rock on its tyres.
void Tire::CalmDown(const TireMotion& motion, const Strength& strength)
{
    constexpr float kCreeping = 0.15f; // m/s
    const auto damping = [&motion](float rate, float stiffness)
    { return 0.3f * std::sqrt(motion.load / kGravity * rate * stiffness); };
    if (std::fabs(motion.sideSpeed) <= kCreeping)
        lateralForce -= motion.sideSpeed * damping(sideRateNow_, strength.sideStiffness);
    if (std::fabs(motion.forwardSpeed) <= kCreeping)
        longitudinalForce -= motion.forwardSpeed * damping(forwardRate_, strength.forwardStiffness);
}
