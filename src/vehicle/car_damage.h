#pragma once

#include "core/maths.h"
#include "physics/contact_records.h"
#include "vehicle/damage_settings.h"

#include <cstdint>
#include <memory>

class Car;

// What collisions do to a car and its driver: dents, loose parts, bent and lost wheels, broken glass, smoke,
// and the driver's flight through the windscreen.
class CarDamage
{
public:
    explicit CarDamage(Car& car);

    void ProcessRagdollContacts(); // each step
    void CollectFrameContacts();   // each frame, before anything else
    // Every frame, but only has an effect when it is the car's turn.
    void ApplyCollisionDamage();

    bool BreakWindow(int slot, bool withSound); // true if it was intact before
    void EjectDriver(float strength);
    // For stunts. `angle` is that of the flight, from 0 to a quarter turn.
    void LaunchDriver(float carPowerMul, float carPowerAdd, float powerMulLow, float powerMulHigh,
                      float angle);
    void Explode();
    void Repair();
    float GetSmokeAmount() const;
    void ClearRaceState();

    float level = 0.0f; // 1 is wrecked

    // Set by the session's DamageQueue: at most two cars dent per frame.
    bool bodyDeformed = false;
    bool contactsGranted = false;
    bool refitGranted = false;

    // For force feedback, which resets them.
    float strongestImpulse = 0.0f; // N s
    Vector3 strongestNormal;
    float ragdollImpact = 0.0f;

    // What a replay needs to repeat a throw.
    static constexpr uint32_t kLastSeed = 127; // small enough for a recording's fields
    struct Ejection
    {
        uint32_t seed = 0; // up to kLastSeed
        Matrix4 startPose;
        Vector3 velocity, forward;
        float strength = 0.0f;
    };
    Ejection ejection;
    bool ejectionPending = false; // not yet recorded

    // In a replay, the recording throws the driver and removes wheels.
    bool isReplayed = false;
    int lostWheel = -1; // at most one until the next repair

    ContactArray frameContacts; // waiting for the car's turn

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
    ContactArray visual_;                                // the same contacts, scaled for dents
};
