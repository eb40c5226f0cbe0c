#include "ai/ai_speed.h"

#include "ai/ai_player.h"
#include "core/units.h"
#include "vehicle/car.h"
#include "world/ai_section.h"

#include <algorithm>
#include <cmath>

namespace
{
struct Grip
{
    float slide = 1.0f, brake = 1.0f; // of the tyre with most grip, sideways and forwards
};

Grip GripOf(const Car& car)
{
    Grip grip;
    for (const Wheel& wheel : car.wheels)
        if (wheel.contact.inContact && wheel.tireDynamics)
        {
            grip.slide = std::max(grip.slide, wheel.tireDynamics->sideFriction.a);
            grip.brake = std::max(grip.brake, wheel.tireDynamics->forwardFriction.a);
        }
    return grip;
}

// s, from the boldest (1) through neutral (0.5) to the most careful (0)
float BrakeTime(const AIProfile& profile, float boldness)
{
    const float time = boldness > 0.5f
                           ? std::lerp(profile.neutralBrakeTime, profile.minBrakeTime, 2 * boldness - 1)
                           : std::lerp(profile.maxBrakeTime, profile.neutralBrakeTime, 2 * boldness);
    return std::max(time, 0.0f);
}
} // namespace

Pedals ChoosePedals(const AIPlayer& driver)
{
    const TrackProgress& progress = driver.progress;
    if (!progress.section)
        return {0.7f, 0.0f};
    const float speed = Dot(driver.car->body.linearVelocity, driver.car->body.pose.Row(2));
    if (progress.motion.groundSpeed <= 3 || speed <= 0)
        return {1.0f, 0.0f};

    const AIProfile& profile = driver.Profile();
    const bool isCatchingUp = driver.style == AIPlayer::CATCHING_UP;
    const float brakeBoldness = isCatchingUp ? 0.5f : driver.targeting.BrakeBoldness();
    const float gripBoldness = isCatchingUp ? 0.5f : driver.targeting.GripBoldness();
    const float trust = 2 * (gripBoldness - 0.5f) * profile.frictionAdjust;
    const Grip grip = GripOf(*driver.car);
    const float slide = driver.slideTrust * (trust + profile.slideFrictionScale) * grip.slide * kGravity;
    const float slowing = (driver.brakeTrust * (trust + profile.brakeFrictionScale) * grip.brake +
                           driver.car->params.body.arcadeBrakePower) *
                          kGravity;
    const float brakeTime = BrakeTime(profile, brakeBoldness);

    // The braking needed for the worst of the next corners.
    constexpr int kFarthest = 10; // sections
    float need = 0;
    float distance = (1 - progress.along) * progress.section->length;
    const AISection* section = progress.section;
    for (int i = 0; i < kFarthest && distance < brakeTime * speed; ++i)
    {
        float cornerSpeed = std::sqrt(slide * section->cornerRadius);
        if (section->speedLimit > 1)
            cornerSpeed = std::min(cornerSpeed, section->speedLimit / kKmh);
        if (cornerSpeed < speed)
            need = std::max(need, (speed - cornerSpeed) * speed / (std::max(distance, 0.01f) * slowing));
        section = driver.SectionAfter(*section);
        distance += section->length;
    }
    if (need <= 0.2f)
        return {1.0f, 0.0f};
    const float brake = std::sqrt(need);
    return {brake <= 0.75f ? 1.0f : 1 - 2 * (brake - 0.75f), brake};
}
