#pragma once

#include "core/mapped_property.h"

#include <memory>

// How one kind of collision damages a car: with another car, with an object, or with the track. The second
// value of each pair reduces the first with the car's durability.
struct DamageSource
{
    float visualDurability = 0.0f;                       // for dents
    float scale = 0.0f, durability = 0.0f;               // for damage
    float armor = 0.0f, durabilityArmor = 0.0f;          // m/s without damage
    float ragdollScale = 0.0f, ragdollDurability = 0.0f; // for throwing the driver out
};

struct DamageSettings
{
    float playerRate = 0.0f; // for everybody except computer drivers
    float visualScale = 0.0f;
    DamageSource car, object, track;
    float bodyRate = 0.0f;                                           // thousandths of a wreck per m/s
    float engineRate = 0.0f;                                         // no effect
    float tireRate = 0.0f;                                           // thousandths of a bent wheel per m/s
    float tireReleaseTolerance = 0.75f;                              // damage at which a bent wheel falls off
    float sideLaunchTolerance = 0.0f, frontalLaunchTolerance = 0.0f; // m/s
    float ejectVelocity = 0.0f;
    float smokeMinDamage = 0.0f;
    Vector2 smokeRange; // amount of smoke at smokeMinDamage and at 1
    float smokeWrecked = 0.0f;
};

// The database's two damage tables, shared by all cars while there is one.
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
