#pragma once

#include "core/maths.h"
#include "physics/contact_records.h"
#include "vehicle/damage_settings.h"

#include <cstdint>
#include <memory>

class Car;

// What collisions do to a car and its driver: dents, loose parts, bent and lost wheels,
// broken glass, smoke, and the driver's flight through the windscreen.
class CarDamage
{
public:
    explicit CarDamage(Car& car);

    void ProcessRagdollContacts(); // each step
    void CollectFrameContacts();   // each picture, before all else
    // Each picture; does something only when it is the car's turn.
    void ApplyCollisionDamage();

    bool BreakWindow(int slot, bool withSound); // true when it broke now
    void EjectDriver(float strength);
    // For stunts. The angle is that of the flight, from 0 to a quarter turn.
    void LaunchDriver(float carPowerMul, float carPowerAdd, float powerMulLow, float powerMulHigh,
                      float angle);
    void Explode();
    void Repair();
    float GetSmokeAmount() const;
    void ClearRaceState();

    float level = 0.0f; // 1 is wrecked

    // The session's queues: at most two cars dent in one picture.
    bool bodyDeformed = false;
    bool contactsGranted = false;
    bool refitGranted = false;

    // For the force feedback, which clears them.
    float strongestImpulse = 0.0f; // N s
    Vector3 strongestNormal;
    float ragdollImpact = 0.0f;

    // What a replay needs to repeat a throw.
    static constexpr uint32_t kLastSeed = 127; // few enough for a recording's small numbers
    struct Ejection
    {
        uint32_t seed = 0; // up to kLastSeed
        Matrix4 startPose;
        Vector3 velocity, forward;
        float strength = 0.0f;
    };
    Ejection ejection;
    bool ejectionPending = false; // not yet recorded
    float launchAngle = 0.0f;

    // For replays, which throw the driver and take wheels themselves.
    bool isReplayed = false;
    int lostWheel = -1; // one at most until the next repair
    int32_t wheelLossTime = 0;

    ContactArray frameContacts; // those that wait for the car's turn

private:
    struct Blow;

    const DamageSettings& Settings() const;
    Blow Measure(const CollisionContact& contact) const;
    void RefitBoxes();
    void DentBy(const ContactArray& blows);
    void TestEjection();
    bool MayEject() const;
    void BreakDentedGlass();
    void Harm(const CollisionContact& contact);
    void BendWheels(const CollisionContact& contact, float harm);
    void BeginThrow(float angle, float ahead, const Vector3& velocity, float strength);
    void PutDriverOut();
    void Throw(const Vector3& velocity, float spread);

    Car& car_;
    mutable std::shared_ptr<const DamageTables> tables_; // from the first use on
    ContactArray visual_;                                // the same contacts, as strong as their dents
};
