// What a car reports to its sounds.
#include "audio/collision_sounds.h"
#include "career/car_database.h"
#include "vehicle/car.h"
#include "vehicle/player.h"
#include "world/track.h"

#include <algorithm>

void Car::LoadSounds(CarSounds::Set set)
{
    sounds.Load(CarDatabase::TablePath(player.carIndex) + ".EngineSound", set);
    const int type = CollisionSounds::FindType(player.charType == 0 ? "Male" : "Female");
    for (int i = 0; i < RAGDOLL_SEGMENTS; ++i)
        driver.Body(static_cast<RagdollSegment>(i)).collisionSound = type;
}

void Car::UpdateSounds(float nearbyCars, int frameMs)
{
    sounds.Update(GetHeard(), nearbyCars, frameMs);
    if (const int jolt = sounds.TakeJolt(); jolt != 0)
        bumpRequest = jolt;
}

HeardCar Car::GetHeard()
{
    const CarEngine& engine = drivetrain.engine;
    HeardCar heard{.state = GetState(),
                   .engagedGear = drivetrain.gearbox.currentGear,
                   .lowestWheel = body.Position().y,
                   .nitroLevel = std::clamp(
                       engine.nitroReserve / std::max(engine.Params().nitroStorage, 0.01f), 0.0f, 1.0f),
                   .scrapes = std::ranges::any_of(bodyContacts, [this](const CollisionContact& contact)
                                                  { return Scrapes(contact); }),
                   .driver = driver.Body(SEGMENT_HEAD).Position()};
    for (const Wheel& wheel : wheels)
    {
        if (wheel.contact.inContact)
            heard.surfaceSounds[wheel.index] = track->surfaces[wheel.contact.surface].surfaceSound;
        const SuspensionState& spring = suspension.State(wheel.index);
        const AxleBlock& axle = suspension.Axle(wheel);
        heard.suspension += 0.25f * (axle.SpringForce(spring.length) +
                                     axle.Damping(spring.compressionRate) * spring.compressionRate);
        heard.lowestWheel = std::min(heard.lowestWheel, body.Position().y + wheel.Centre().y);
    }
    return heard;
}

// Along a wall or the ground, not another car.
bool Car::Scrapes(const CollisionContact& contact) const
{
    constexpr float kLeastSpeedSq = 2.0f; // (m/s)²
    return !Of(contact.other) && !player.IsOut() && track->surfaces[contact.surface].sparks &&
           LengthSq(contact.velocity) > kLeastSpeedSq;
}
