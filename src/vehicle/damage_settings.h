#pragma once

#include "core/mapped_property.h"

#include <memory>

// What one kind of opponent does to a car: another car, a thing of the track, or the track.
// The factors shrink with the car's durability by their second value.
struct DamageSource
{
    float visualDurability = 0.0f;                       // of the dents
    float scale = 0.0f, durability = 0.0f;               // of the damage
    float armor = 0.0f, durabilityArmor = 0.0f;          // m/s that do no damage
    float ragdollScale = 0.0f, ragdollDurability = 0.0f; // of what throws the driver out
};

struct DamageSettings
{
    float playerRate = 0.0f; // of everybody but the computer's drivers
    float visualScale = 0.0f;
    DamageSource car, object, track;
    float bodyRate = 0.0f; // thousandths of a wreck for each m/s
    float engineRate = 0.0f;
    float tireRate = 0.0f;              // thousandths of a bent wheel
    float tireReleaseTolerance = 0.75f; // the damage from which a bent wheel falls off
    float sideLaunchTolerance = 0.0f, frontalLaunchTolerance = 0.0f; // m/s
    float ejectVelocity = 0.0f;
    float smokeMinDamage = 0.0f;
    Vector2 smokeRange; // how much smoke at that damage, and at 1
    float smokeWrecked = 0.0f;
};

// Both tables of the database, shared with it as long as there is a car.
class DamageTables
{
public:
    static std::shared_ptr<const DamageTables> Acquire();

    DamageTables();
    const DamageSettings& For(bool isDerby) const { return isDerby ? derby_ : race_; }

private:
    DamageSettings race_, derby_;
    MappedTable raceTable_, derbyTable_;
};
